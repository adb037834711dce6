/*
 * Checks the film reader with films made in memory, written to the user folder and opened from
 * there. One group of tests follows time and pictures through successive reads. The other opens
 * films that are empty, too large, cut off or randomly damaged, where the reader may refuse or
 * stop early but must not crash or hang.
 */
#include "engine/base/random.h"
#include "engine/files/folder.h"
#include "engine/film/film_reader.h"
#include "tests/engine/film/made_film.h"
#include <fstream>
#include <gtest/gtest.h>

static std::unique_ptr<FilmReader> _open(const std::string& film)
{
    const auto place = user_folder().path_of("film.ogv");
    // The stream is a temporary object, so the file is complete and closed at the end of this
    // statement, before the reader opens it.
    std::ofstream(place, std::ios::binary) << film;
    return FilmReader::open(place);
}

TEST(FilmReader, DecodesFramesInOrderAndTheSound)
{
    const auto reader = _open(MadeFilm{.width = 60, .height = 44, .frames = 60}.make());
    ASSERT_TRUE(reader);
    EXPECT_EQ(reader->width(), 60);
    EXPECT_EQ(reader->height(), 44);
    EXPECT_NEAR(reader->seconds(), 2, 0.01);
    EXPECT_EQ(reader->sound_rate(), 48'000);
    int frame = 0;
    double sound = 0;
    for (bool is_over = false; !is_over;) {
        // Asks for the time of the next expected frame, so that no frame counts as late and gets
        // skipped.
        const auto portion = reader->read(frame / 30.0, 4);
        sound += double(portion.sound.size()) / 48'000;
        is_over = portion.is_over;
        for (const auto& [from, picture] : portion.frames) {
            if (is_over)
                break; // this is the last frame again
            EXPECT_NEAR(from, frame / 30.0, 1e-6);
            // The film stores brightness from 16 to 235, while pictures use 0 to 255. Frame 0 has
            // 30, which becomes (30 - 16) * 255 / 219 = 16.
            const int grey = (MadeFilm::grey_of(frame) - 16) * 255 / 219;
            EXPECT_NEAR(picture.at(30, 20)[0], grey, 8) << frame;
            EXPECT_EQ(picture.at(30, 20)[3], 255);
            frame++;
        }
    }
    EXPECT_EQ(frame, 60);
    EXPECT_NEAR(sound, 2, 0.05);
}

TEST(FilmReader, SkipsFramesThatAreLate)
{
    const auto reader = _open(MadeFilm{.frames = 60, .sound_rate = 0}.make());
    // At 30 frames a second, 0.2 seconds is frame 6. The frames before it are passed over, and the
    // tolerance is a little more than one frame.
    const auto portion = reader->read(0.2, 1);
    ASSERT_EQ(portion.frames.size(), 1u);
    EXPECT_NEAR(portion.frames[0].from, 0.2, 0.04);
    EXPECT_TRUE(portion.sound.empty());
    // If the player is far behind, one frame is still decoded, so that the picture keeps moving.
    EXPECT_EQ(reader->read(1.9, 1).frames.size(), 1u);
}

TEST(FilmReader, RefusesInvalidAndOversizedFilms)
{
    EXPECT_FALSE(_open(""));
    EXPECT_FALSE(_open(std::string(100'000, 'O')));
    EXPECT_FALSE(_open(MadeFilm{.width = 1936, .height = 16, .frames = 1}.make()));
    EXPECT_FALSE(_open(MadeFilm{.frames = 2, .frames_a_second = 1000}.make()));
    const std::string film = MadeFilm().make();
    // 200 bytes end within the headers, so there is nothing to decode with. Half of the file
    // contains all headers and can be opened.
    EXPECT_FALSE(_open(film.substr(0, 200)));
    EXPECT_TRUE(_open(film.substr(0, film.size() / 2)));
    EXPECT_FALSE(FilmReader::open("/nowhere/film.ogv"));
}

/// Changes some bytes of each page, and corrects the page's checksum. Otherwise, the page would be dropped unread.
static std::string _spoilt(const std::string& film, Random& random)
{
    std::string spoilt;
    ogg_sync_state pages;
    ogg_sync_init(&pages);
    std::ranges::copy(film, ogg_sync_buffer(&pages, long(film.size())));
    ogg_sync_wrote(&pages, long(film.size()));
    ogg_page page;
    while (ogg_sync_pageout(&pages, &page) == 1) {
        constexpr int FIRST = 4; // keeps "OggS"
        // Zero and negative numbers change nothing, so on average four pages in seven stay intact
        // and some films get past their headers.
        for (int changes = random.between(-3, 3); changes > 0; changes--) {
            const auto length = std::uint32_t(page.header_len + page.body_len);
            // Header and body are treated as one row of bytes. With a header of 28 bytes, place 30
            // is the third byte of the body.
            const auto place = long(FIRST + random.below(length - FIRST));
            (place < page.header_len ? page.header[place] : page.body[place - page.header_len]) =
                std::uint8_t(random.next());
        }
        ogg_page_checksum_set(&page);
        // The page points into the buffer of `pages`, so it must be copied before the next page is
        // fetched.
        spoilt.append(reinterpret_cast<const char*>(page.header), std::size_t(page.header_len));
        spoilt.append(reinterpret_cast<const char*>(page.body), std::size_t(page.body_len));
    }
    ogg_sync_clear(&pages);
    // One film in eight is also cut off at a random length.
    return spoilt.substr(0, random.below(8) == 0 ? random.below(std::uint32_t(spoilt.size())) : spoilt.npos);
}

TEST(FilmReader, SurvivesDamagedFilms)
{
    constexpr int TRIES = 2000;
    const std::string film = MadeFilm{.frames = 8, .sound_rate = 8000}.make();
    Random random(7);
    int opened = 0;
    for (int i = 0; i < TRIES; i++) {
        const auto reader = _open(_spoilt(film, random));
        if (!reader)
            continue;
        opened++;
        // A damaged film may never report its end, so the number of reads is limited.
        for (int part = 0; part < 40 && !reader->read(part * 0.05, 3).is_over; part++) { }
    }
    // If nearly all films were refused, the decoder would hardly be tested. If none were, the
    // damage would be too slight.
    EXPECT_GT(opened, TRIES / 10);
    EXPECT_LT(opened, TRIES);
}
