#pragma once
#include "engine/ui/text/font_face.h"
#include "engine/ui/text/text_layout.h"

/// The fonts that `assets/fonts.cfg` names. Files are opened when they are first needed; a missing or broken one is
/// told once and left out.
namespace fonts {

/// Faces are known by number; a text that no font can write has none.
inline constexpr int NONE = -1;
const FontFace& face(int number);

/// The face of the family itself, by which lines are measured; that of "text" when there is no such family.
int family(const Font& font);
/// A face that has all of these: `own` if it can, else one of that script (ICU's number for it), else any. `own` when
/// there is none.
int face_for(std::u32string_view characters, int script, int own, bool bold);
/// The colour emoji.
int emoji();

}
