/*
 * Tests the component that builds a mesh from a text and a font. A new text is built at once,
 * while other changes are gathered until the frame ends or Commit is called. The version of the
 * mesh tells whether it was rebuilt, and the red channel of a vertex tells which colour or
 * gradient it got.
 */
#include "ui/texts/SpriteText.h"

#include "engine/Headless.h"
#include "engine/text/TextStyle.h"
#include "ui/texts/TestFont.h"

using namespace BX::Core::Engine;

namespace {

struct SpriteTextTest : engine::Headless {
    SpriteTextTest() {
        Font->MainMaterial = base::Make<engine::Material>("Sprites/Default");
        Text.SetFont(Font);
        Text.SetText("ab");
        SpriteText::Commit();
    }
    uint16_t GetRed(size_t vertex) const { return Text.Mesh->Vertices[vertex].Color[0]; }

    const base::Ref<FontData> Font = MakeTestFont();
    SpriteText& Text = engine::Scene::Create("text").Add<SpriteText>();
};

TEST_F(SpriteTextTest, ANewTextIsShownImmediately) {
    int32_t changes = 0;
    Text.EventTextChanged += [&](SpriteText&) { ++changes; };
    const uint32_t version = Text.Mesh->Version();
    Text.SetText("ab");
    // Setting the same text neither rebuilds the mesh nor raises the event, so the count below is
    // 1 after two calls.
    EXPECT_EQ(Text.Mesh->Version(), version);
    Text.SetText("abc\nd");
    EXPECT_EQ(Text.FormattedText(), "abc\nd");
    EXPECT_EQ(Text.NumTotalCharacters(), 4);
    EXPECT_EQ(Text.GetLastLineString(), "d");
    EXPECT_EQ(Text.GetLinesCount(), 2);
    EXPECT_EQ(changes, 1);
}

TEST_F(SpriteTextTest, OtherChangesWaitForTheEndOfTheFrame) {
    const uint32_t version = Text.Mesh->Version();
    Text.SetUseGradient(true);
    Text.SetColor({0.5f, 0, 0, 1});
    Text.SetColor2({0, 0, 0, 1});
    EXPECT_EQ(GetRed(0), 0xFFFF);
    App->Step(0.02);
    // Three setters were called, but they share one rebuild.
    EXPECT_EQ(Text.Mesh->Version(), version + 1);
    EXPECT_EQ(GetRed(1), 128 * 257); // an upper corner: 0.5 as 8 bits, extended to 16
    EXPECT_EQ(GetRed(2), 0);         // a lower corner
}

TEST_F(SpriteTextTest, ItShrinksUntilItFitsItsFrame) {
    Text.SetTextFrameWidth(1000);
    Text.SetTextFrameHeight(10);
    Text.SetEnableTextFrame(true);
    SpriteText::Commit();
    // Three steps, which make the text 5% smaller each.
    EXPECT_NEAR(Text.Data().CurrentScale.Y, 0.857375f, 1e-5f);
    Text.SetTextFrameWidth(-5); // nothing fits, but it must still finish
    SpriteText::Commit();
    // At 5% a step, it takes 32 steps to get from 1 to below 0.2. The shrinking has to stop by
    // itself, as no scale makes a negative width fit.
    EXPECT_LT(Text.Data().CurrentScale.Y, 0.2f);
}

TEST_F(SpriteTextTest, AnOutlineNeedsItsMaterial) {
    Text.SetNeedStroke(true);
    EXPECT_FALSE(Text.NeedStroke());
    Font->StrokeMaterial = base::Make<engine::Material>("Sprites/Default");
    Font->SetEnableDynamicFont(true);
    Text.SetColor3({0, 0, 0, 1});
    // The first call had no effect without a StrokeMaterial, so it is made again now that there is
    // one.
    Text.SetNeedStroke(true);
    SpriteText::Commit();
    EXPECT_EQ(Text.Materials.size(), 3); // outlines, letters, and letters that only the engine's font has
    ASSERT_EQ(Text.Mesh->Parts.size(), 3);
    // Parts hold indices of vertices. The outlines come first, so that the letters are drawn over
    // them, and they take their colour from SetColor3.
    EXPECT_EQ(GetRed(Text.Mesh->Parts[0][0]), 0);
    EXPECT_EQ(GetRed(Text.Mesh->Parts[1][0]), 0xFFFF);
}

TEST_F(SpriteTextTest, ACodeSelectsAGradient) {
    Font->TextureGradients = true;
    Font->GradientCount = 2;
    Font->GradientTexture = base::Make<engine::Texture>(
        engine::Picture{.Size = {2, 1}, .Pixels = {{255, 255, 255, 255}, {0, 255, 255, 255}}});
    Text.SetInlineStyling(true);
    // Gradients count from 0: the first letter keeps the white pixel, and the second takes the
    // next one, whose red is 0.
    Text.SetText("a^1b");
    EXPECT_EQ(GetRed(0), 0xFFFF);
    EXPECT_EQ(GetRed(4), 0);
}

TEST_F(SpriteTextTest, LettersOfAPackedFontAreVisible) {
    Font->IsPacked = true;
    Font->Chars['a']->Channel = 2; // red; the order is blue, green, red, alpha
    Font->MainMaterial->SetTexture(
        "_MainTex", base::Make<engine::Texture>(engine::Picture{.Size = {1, 1}, .Pixels = {{255, 0, 0, 0}}}));
    Text.SetFont(Font);
    Text.SetText("a");
    EXPECT_EQ(Text.Mesh->Vertices[0].Color[3], 0xFFFF);
    // Unpacking gives each channel its own layer, so the single pixel becomes four. The third
    // holds the red channel as opacity, and its layer starts at 2 / 4 = 0.5.
    EXPECT_EQ(Text.Mesh->Vertices[0].TexCoord.Y, 0.5f); // the third of four channels
    EXPECT_EQ(Text.Materials[0]->TextureOf("_MainTex")->Picture().Pixels[2].Opacity, 255);
}

TEST_F(SpriteTextTest, AFontThatChangesDuringAnUpdateIsUpdatedAgain) {
    const auto font = engine::TextStyle::DefaultFont();
    int32_t notificationCount = 0;
    Subscriptions subscriptions;
    subscriptions.Add(SpriteText::EventEngineFontChanged, [&](engine::Font& changed) {
        // Only the first notification starts another rebuild, or the two events would set each
        // other off for ever. A count of 2 shows that the nested change is not lost.
        if (++notificationCount == 1) engine::Font::EventTextureRebuilt.SafeInvoke(changed);
    });
    engine::Font::EventTextureRebuilt.SafeInvoke(*font);
    EXPECT_EQ(notificationCount, 2);
}

TEST_F(SpriteTextTest, ATextWaitsForItsFont) {
    auto& text = engine::Scene::Create("late").Add<SpriteText>();
    text.SetText("a");
    SpriteText::Commit();
    EXPECT_FALSE(text.Mesh);
    text.SetFont(Font);
    SpriteText::Commit();
    EXPECT_TRUE(text.Mesh);
}

}
