#include "ui/texts/FontData.h"

#include "engine/Headless.h"

using namespace BX::Core::Engine;

namespace {

/// An empty font. DFont is the engine's font, which provides the missing letters.
struct FontDataTest : engine::Headless {
    FontDataTest() {
        Font->SetDFontSize(20);
        Font->SetDFontCharacterSize(10);
    }
    const base::Ref<FontData> Font = base::Make<FontData>();
};

TEST_F(FontDataTest, MissingLettersComeFromTheEnginesFont) {
    Font->Chars.resize(128);
    Font->Chars['A'] = FontChar{.Advance = 3};
    EXPECT_EQ(Font->Find('A').Advance, 3);
    for (const char32_t letter : {U'B', U'é'}) { // a gap in the list, and a letter beyond its end
        const FontChar& found = Font->Find(letter);
        EXPECT_TRUE(found.IsDynamic);
        EXPECT_GT(found.Advance, 0);
        EXPECT_GT(found.P0.Y, found.P1.Y); // the upper and lower edge
    }
    const float smallAdvance = Font->Find('B').Advance;
    Font->SetDFontSize(40);
    EXPECT_FLOAT_EQ(Font->Find('B').Advance, 2 * smallAdvance);
    EXPECT_EQ(Font->Find(0x10FFFF).Advance, Font->Find('?').Advance); // no font has this character
}

TEST_F(FontDataTest, CharactersCanComeFromADictionary) {
    Font->UseDictionary = true;
    Font->SetDictionary({{'A', FontChar{.Advance = 1}}, {0xE9, FontChar{.Advance = 2}}});
    Font->InitDictionary();
    EXPECT_EQ(Font->Find(U'é').Advance, 2);
    EXPECT_TRUE(Font->Find('B').IsDynamic);
}

TEST_F(FontDataTest, TheFirstKerningOfAPairCounts) {
    Font->Kerning = {{'A', 'V', -0.1f}, {'A', 'V', -0.2f}};
    EXPECT_EQ(Font->KerningOf('A', 'V'), -0.1f);
    EXPECT_EQ(Font->KerningOf('V', 'A'), 0);
}

TEST_F(FontDataTest, OnlyRealChangesAreReported) {
    Font->IsDFontChanged = false;
    Font->SetDFontSize(20);
    EXPECT_FALSE(Font->IsDFontChanged);
    Font->SetDFontSize(21);
    EXPECT_TRUE(Font->IsDFontChanged);
}

}
