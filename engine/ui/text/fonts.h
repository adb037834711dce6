#pragma once
#include "engine/ui/text/font_face.h"
#include "engine/ui/text/text_layout.h"

/// The fonts listed in `assets/fonts.cfg`. Files are opened when they are first needed. A missing or damaged file is
/// logged once and left out.
namespace fonts {

/// Faces are identified by number. NONE stands for text that no font can write.
inline constexpr int NONE = -1;
/// `number` must not be NONE.
const FontFace& face(int number);

/// Returns the face of the font's own family, which determines the line height, or NONE if its file can't be used.
/// Unknown families are treated as "text".
int family(const Font& font);
/// Returns a face that has all `characters`: `own` if possible, else one for the script (ICU's number), else any.
/// Returns `own` if there is none.
int face_for(std::u32string_view characters, int script, int own, bool bold);
/// Returns the face with colour emoji, or NONE.
int emoji();

}
