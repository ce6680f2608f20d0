#include "HeadlessGame.h"
#include "base/Formats.h"
#include "engine/paint/Pixels.h"
#include "engine/paint/Sheet.h"

#include <array>

namespace Kwy {
namespace {

constexpr std::uint32_t RUBY = 0xFF0000FF, EMERALD = 0xFF00FF00, SAPPHIRE = 0xFFFF0000, CLEAR = 0;

// A red, a green, a blue and a clear pixel, as a PNG file of 2 x 2.
const std::string FOUR_PIXELS =
    PercentDecode("%89PNG%0D%0A%1A%0A%00%00%00%0DIHDR%00%00%00%02%00%00%00%02%08%06%00%00%00r%B6"
                  "%0D%24%00%00%00%13IDATx%9Cc%F8%CF%C0%F0%1F%0C%814%88%60%00%00%3F%D2%05%FB%CB"
                  "%17%A6%CE%00%00%00%00IEND%AEB%60%82");

TEST(Picture, DecodesOnlyWhatIsSmallAndSound) {
    const PicturePtr picture = Picture::Decode(FOUR_PIXELS);
    ASSERT_TRUE(picture);
    EXPECT_EQ(picture->Size(), (Vector2{2, 2}));
    EXPECT_EQ(PaintPicture(*picture, 2, 2).rgba, (std::vector{RUBY, EMERALD, SAPPHIRE, CLEAR}));

    std::string huge = FOUR_PIXELS;
    huge[18] = 0x10; // says that it is more than 4096 pixels wide
    std::string broken = FOUR_PIXELS;
    broken[45] ^= 0x55;
    const std::string refused[] = {
        "",
        "<html>404</html>",
        "<svg width=\"1\" height=\"1\"/>",
        FOUR_PIXELS.substr(0, 20),
        FOUR_PIXELS.substr(0, 50),
        huge,
        broken,
        "\xFF\xD8\xFF\xC0",
        std::string("\xFF\xD8\xFF\xE0\0\0\xFF\xE0\0\0\0\0\0\0\0\0\0", 17),
        FOUR_PIXELS + std::string(8 << 20, ' ')};
    for (const std::string& bytes : refused)
        EXPECT_FALSE(Picture::Decode(bytes)) << bytes.substr(0, 30);
}

TEST(Picture, CutsFromTheLowerLeft) {
    const PicturePtr whole = Picture::FromPixels(2, 2, std::array{RUBY, EMERALD, SAPPHIRE, CLEAR});
    const PicturePtr low = Picture::Cut(whole, {0, 0, 2, 1});
    EXPECT_EQ(low->Size(), (Vector2{2, 1}));
    EXPECT_EQ(PaintPicture(*low, 2, 1).rgba, (std::vector{SAPPHIRE, CLEAR}));
    EXPECT_EQ(PaintPicture(*Picture::Cut(low, {0, 0, 1, 1}), 1, 1).rgba, std::vector{SAPPHIRE});
    // Scaled down it shows the mean; clear pixels add no colour.
    EXPECT_EQ(PaintPicture(*low, 1, 1).rgba, std::vector{0x7FFF0000u});
}

TEST(Picture, PaintsDrawingsInAnySize) {
    HeadlessGame game;
    const PicturePtr button = Picture::Named("button-primary");
    ASSERT_TRUE(button);
    EXPECT_EQ(button, Picture::Named("button-primary"));
    EXPECT_EQ(button->Size(), (Vector2{144, 136}));
    EXPECT_EQ(button->Borders(), (Borders{48, 44, 48, 60}));
    const Pixels painted = PaintPicture(*button, 101, 95);
    EXPECT_EQ(painted.width, 101);
    EXPECT_EQ(painted.height, 95);
    // Any strip shows the same as that part of the whole.
    const Pixels strip = PaintPicture(*Picture::Cut(button, {0, 68, 144, 68}), 144, 68);
    const Pixels whole = PaintPicture(*button, 144, 136);
    EXPECT_EQ(strip.rgba[144 * 40 + 72], whole.rgba[144 * 40 + 72]);

    game.Expect("no picture \"no-such-thing\"");
    EXPECT_FALSE(Picture::Named("no-such-thing"));
    EXPECT_FALSE(Picture::Named("no-such-thing")); // one error is enough
}

TEST(Sheet, ReusesWhatIsGivenBack) {
    Sheet sheet(64);
    std::vector<Sheet::Piece> pieces;
    while (const auto piece = sheet.Take(16, 15))
        pieces.push_back(*piece);
    ASSERT_EQ(pieces.size(), 16u);
    for (std::size_t i = 0; i < pieces.size(); ++i)
        for (std::size_t j = 0; j < i; ++j)
            EXPECT_TRUE(std::abs(pieces[i].x - pieces[j].x) >= 16 ||
                        std::abs(pieces[i].y - pieces[j].y) >= 15);
    sheet.GiveBack(pieces[5]);
    EXPECT_EQ(sheet.Take(16, 15), pieces[5]);
    EXPECT_FALSE(sheet.Take(16, 15));
    for (const Sheet::Piece& piece : pieces)
        sheet.GiveBack(piece);
    EXPECT_TRUE(sheet.IsEmpty());
    EXPECT_TRUE(sheet.Take(64, 64));
    EXPECT_FALSE(Sheet(64).Take(65, 1));
}

} // namespace
} // namespace Kwy
