#include "server/base/reserve.h"
#include "engine/base/text.h"
#include <fcntl.h>
#include <unistd.h>

static constexpr std::size_t ROOM = 256 * 1024;
static constexpr char NOTHING = '\n';

Reserve::Reserve(const std::filesystem::path& file)
{
    if (file.empty())
        return;
    _file = ::open(file.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    const std::string content = _content();
    _size = content.find_last_not_of(NOTHING) + 1;
    _size += _size > 0; // with the end of its line
    // What has been written once can be written over, however full the disk is.
    const std::string rest(ROOM - std::min(ROOM, content.size()), NOTHING);
    if (::pwrite(_file, rest.data(), rest.size(), off_t(content.size())) < 0)
        return; // there will be less
}

Reserve::~Reserve()
{
    if (_file >= 0)
        ::close(_file);
}

std::string Reserve::_content() const
{
    std::string content(ROOM, NOTHING);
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
    const std::string text = line + NOTHING;
    if (_size + text.size() > ROOM || ::pwrite(_file, text.data(), text.size(), off_t(_size)) != ssize_t(text.size()))
        return false;
    _size += text.size();
    return true;
}

bool Reserve::clear()
{
    const std::string nothing(_size, NOTHING);
    if (::pwrite(_file, nothing.data(), nothing.size(), 0) != ssize_t(nothing.size()) || ::fdatasync(_file) != 0)
        return false;
    _size = 0;
    return true;
}
