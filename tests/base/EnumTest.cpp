/*
 * Declares enums and flag sets through macros, then converts their values to names and back. The
 * samples cover what makes the mapping hard: gaps, two names for one value, negative and extreme
 * values, and combined flags. Parsing comes as TryParseEnum, which yields an empty result on bad
 * text, and ParseEnum, which throws.
 */
#include "base/Enum.h"

#include "base/Errors.h"

#include <gtest/gtest.h>

namespace base {
namespace {

// A name without a number continues from the one before, so Showing is 1 and Hidden is 6. The gap
// from 2 to 4 supplies values without a name.
ENUM(PanelState, int32_t, Show, Showing, Hide = 5, Hidden)
ENUM(Control, int32_t, First = 1, Third = 3, Keyboard, Default = Third, None = -1)
ENUM(Column, int32_t, Integer = 9, Array = -2147483648, )
FLAGS(Service, uint8_t, None = 0, Mail = 1, Chat = 1 << 1, Battle = 0x04, Social = Mail | Chat, Bank = 128)

struct Building {
    INNER_ENUM(Kind, uint8_t, Smithy = 2, Shrine = 4)
    INNER_FLAGS(Mode, uint64_t, Slow = 1, Last = 0x8000000000000000)
};

TEST(Enum, WritesNamesAndReadsThemBack) {
    EXPECT_EQ(EnumName(PanelState::Hidden), "Hidden");
    EXPECT_EQ(EnumName(PanelState(2)), "");
    EXPECT_EQ(EnumText(PanelState(2)), "2");
    // Default and Third are both 3, and the name declared first is written.
    EXPECT_EQ(EnumText(Control::Default), "Third");
    EXPECT_EQ(EnumText(Control(-7)), "-7");
    EXPECT_EQ(EnumText(Building::Kind::Shrine), "Shrine");
    EXPECT_EQ(ParseEnum<Control>("Default"), Control::Third);
    EXPECT_EQ(ParseEnum<Control>(" Keyboard "), Control(4));
    EXPECT_EQ(ParseEnum<Control>("-1"), Control::None);
    EXPECT_EQ(ParseEnum<Column>("Array"), Column(INT32_MIN));
    EXPECT_EQ(ParseEnum<Building::Mode>("Last"), Building::Mode(1ull << 63));
    // The shared value 3 is listed once, and the order is that of declaration, so -1 comes last.
    EXPECT_EQ(EnumValues<Control>(), (std::vector{Control(1), Control(3), Control(4), Control(-1)}));
}

TEST(Enum, WritesASetAsItsNames) {
    EXPECT_EQ(EnumText(Service::Battle | Service::Mail), "Mail, Battle");
    // 7 is 4 + 3, and Social covers both bits of the 3, so it replaces Mail and Chat.
    EXPECT_EQ(EnumText(Service(7)), "Social, Battle");
    EXPECT_EQ(EnumText(Service::None), "None");
    // 9 is 8 + 1. No flag has the bit 8, so the whole set becomes a number instead of losing that
    // bit.
    EXPECT_EQ(EnumText(Service(9)), "9");
    EXPECT_EQ(ParseEnum<Service>("Battle, Mail"), Service(5));
}

TEST(Enum, RejectsUnknownNames) {
    for (const char* text : {"", " ", "hide", "Hide,,Show", "Hide Show", "5x", "2147483648", "0x5", "-", "+-5"})
        EXPECT_FALSE(TryParseEnum<PanelState>(text)) << text;
    EXPECT_FALSE(TryParseEnum<Service>("-1"));
    EXPECT_FALSE(TryParseEnum<Service>("256"));
    EXPECT_THROW(ParseEnum<PanelState>("Gone"), ArgumentException);
}

}
}
