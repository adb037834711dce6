/*
 * Keeps a file at a fixed size by padding it with newlines, so that later lines only overwrite
 * bytes the disk has already given out. The constructor finds where the old lines end, `add`
 * writes behind that point and moves it on, and `clear` turns the written part back into newlines.
 * `_size` is that point and has to agree with the file.
 */
#include "server/base/reserve.h"
#include "engine/base/text.h"
#include <fcntl.h>
#include <unistd.h>

static constexpr std::size_t CAPACITY = 256 * 1024;
static constexpr char FILLER = '\n';

Reserve::Reserve(const std::filesystem::path& file)
{
    if (file.empty())
        return;
    _file = ::open(file.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    const std::string content = _content();
    // For "ab\n\n\n" the last other character is at 1, so `_size` becomes 2 and then 3. With
    // nothing but newlines, npos + 1 wraps to 0.
    _size = content.find_last_not_of(FILLER) + 1;
    _size += _size > 0; // including the end of the last line
    // Overwriting existing bytes works even if the disk is full.
    const std::string padding(CAPACITY - std::min(CAPACITY, content.size()), FILLER);
    if (::pwrite(_file, padding.data(), padding.size(), off_t(content.size())) < 0)
        return; // less space is reserved then
}

Reserve::~Reserve()
{
    if (_file >= 0)
        ::close(_file);
}

std::string Reserve::_content() const
{
    std::string content(CAPACITY, FILLER);
    content.resize(std::size_t(std::max<ssize_t>(0, ::pread(_file, content.data(), content.size(), 0))));
    return content;
}

std::vector<std::string> Reserve::lines() const
{
    std::vector<std::string> lines = split(_content(), "\n");
    std::erase(lines, "");
    return lines;
}

bool Reserve::add(const std::string& line)
{
    const std::string text = line + FILLER;
    if (_size + text.size() > CAPACITY
        || ::pwrite(_file, text.data(), text.size(), off_t(_size)) != ssize_t(text.size()))
        return false;
    _size += text.size();
    return true;
}

bool Reserve::clear()
{
    const std::string nothing(_size, FILLER);
    // On failure `_size` stays, so that new lines still go behind the old ones.
    if (::pwrite(_file, nothing.data(), nothing.size(), 0) != ssize_t(nothing.size()) || ::fdatasync(_file) != 0)
        return false;
    _size = 0;
    return true;
}
