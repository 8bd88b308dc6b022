/*
 * Tests how a text with inline codes becomes line breaks, vertices and colours. The generator
 * reads Data and the font and writes to Geom, which is kept between the calls of a test. A letter
 * takes four vertices, so letter n starts at vertex 4n, with its upper corners before its lower
 * ones.
 */
#include "ui/texts/SpriteTextGeomGen.h"

#include "ui/texts/TestFont.h"

#include <gtest/gtest.h>

using namespace BX::Core::Engine;

namespace {

struct SpriteTextGeomGenTest : testing::Test {
    SpriteTextGeomGenTest() {
        Font->GradientCount = 4;
        Data.TextFrameWidth = 10;
        Data.InlineStyling = true;
    }
    /// Returns the number of letters.
    int32_t Draw(const char* text) { return SpriteTextGeomGen(Data, *Font).SetTextMeshGeom(text, Geom); }
    Color32 GetColor(size_t letter, size_t corner = 0) const { return Geom.Colors[4 * letter + corner]; }

    const base::Ref<FontData> Font = MakeTestFont();
    SpriteTextData Data;
    SpriteTextGeom Geom;
};

constexpr Color32 White, Green{0, 255, 0, 255}, Red{255, 0, 0, 255}, Error{255, 0, 255, 255};

TEST_F(SpriteTextGeomGenTest, LinesBreakAfterWords) {
    // The frame is 10 wide and a letter 2, so five letters fit. Colour codes take no width, while
    // a pair of carets counts as one letter.
    const std::pair<const char*, const char*> cases[] = {
        {"aaa bbb", "aaa \nbbb"},
        {"abcdefgh", "abcde\nfgh"},
        {"aaaaa bcdefghij", "aaaaa \nbcdef\nghij"}, // no letter is lost or repeated
        {"aaa b^C00FF00FFbb", "aaa \nb^C00FF00FFbb"},
        {"abcde^^f", "abcde\n^^f"}, // a pair of carets isn't split
        {"a\nb", "a\nb"},
        {"abcde^C0", "abcde^C0"}, // an incomplete code has no width either
    };
    for (const auto& [text, lines] : cases) EXPECT_EQ(SpriteTextGeomGen(Data, *Font).FormatText(text), lines);
}

TEST_F(SpriteTextGeomGenTest, CodesChangeColours) {
    EXPECT_EQ(Draw("AB^C00FF00FFCD"), 4);
    EXPECT_EQ(GetColor(1), White);
    EXPECT_EQ(GetColor(2), Green);
    EXPECT_EQ(GetColor(3, 3), Green);
    // The short forms have one digit for each channel, which is doubled: F00F is opaque red, and a
    // becomes AA = 170. With g, the first colour goes to the upper corners and the second to the
    // lower ones.
    EXPECT_EQ(Draw("^gF00F0F0Fx"), 1);
    EXPECT_EQ(GetColor(0), Red);
    EXPECT_EQ(GetColor(0, 2), Green);
    EXPECT_EQ(Draw("^cF0abx"), 1);
    EXPECT_EQ(GetColor(0), (Color32{255, 0, 170, 187}));
    for (const char* wrong : {"^cZZZZ", "^C00FF", "^GFF0000FF00"}) {
        EXPECT_EQ(Draw(wrong), 0) << wrong;
        EXPECT_EQ(GetColor(0), Error) << wrong; // the unused part of the mesh has the last colour
    }
    EXPECT_EQ(Draw("50^^"), 3);
    EXPECT_EQ(Draw("50^"), 2); // a caret without a known code isn't drawn
    EXPECT_EQ(Draw("^xy"), 2);
}

TEST_F(SpriteTextGeomGenTest, ACodeChoosesTheGradient) {
    Font->TextureGradients = true;
    EXPECT_EQ(Draw("a^3b"), 2);
    EXPECT_EQ(Geom.Uvs2[0].X, 0);
    // Vertex 4 opens the second letter, and gradient 3 of 4 starts at 3 / 4.
    EXPECT_EQ(Geom.Uvs2[4].X, 0.75f);
}

TEST_F(SpriteTextGeomGenTest, TheAnchorPlacesLines) {
    struct Case {
        engine::TextAnchor Anchor;
        bool HasFrame;
        Vector2f FirstLine, LastLine; // the positions of "a" and the first "b"
    };
    Data.TextFrameHeight = 100;
    using enum engine::TextAnchor;
    // Without a frame, the anchor names the side of the origin where the text lies: with
    // UpperLeft, both lines end at x = 0 and the last one stands at y = 0. With a frame of 10 x
    // 100 around the origin, it names the edges to align with, so the first line is at 50 - 12 =
    // 38.
    const Case cases[] = {
        {UpperLeft, false, {-2, 12}, {-4, 0}},    {LowerRight, false, {0, -12}, {0, -24}},
        {MiddleCenter, true, {-1, 0}, {-2, -12}}, {UpperLeft, true, {-5, 38}, {-5, 26}},
        {LowerRight, true, {3, -38}, {1, -50}},
    };
    for (const auto& [anchor, hasFrame, first, last] : cases) {
        Data.Anchor = anchor;
        Data.EnableTextFrame = hasFrame;
        Draw("a\nbb");
        const Vector3f a = Geom.Vertices[2], b = Geom.Vertices[6];
        EXPECT_TRUE(first.Equals({a.X, a.Y}) && last.Equals({b.X, b.Y}))
            << int(anchor) << hasFrame << a.X << " " << a.Y;
    }
}

TEST_F(SpriteTextGeomGenTest, TheNumberOfLettersIsLimited) {
    EXPECT_EQ(Draw("abcdefghijklmnopqrst"), 16); // Data.MaxChars
    EXPECT_EQ(SpriteTextGeomGen(Data, *Font).GetMeshDimensionsForString("abcdefghijklmnopqrst").X, 32);
    EXPECT_EQ(Draw("a"), 1); // the remains of the longer text are gone
    // Geom still has room for the longer text, so the second letter's vertices (from 4) and
    // indices (from 6) must be zero, or old letters would stay visible.
    EXPECT_EQ(Geom.Vertices[5].X, 0);
    EXPECT_EQ(Geom.Triangles[0][6], 0);
}

}
