/*
 * Checks what Device reports about the machine it runs on, and how the names of locales are mapped
 * to languages. The values differ between machines, so most checks are only rough lower bounds
 * that would reveal a missing value or a wrong unit.
 */
#include "engine/device/Device.h"

#include <gtest/gtest.h>

namespace engine {
namespace {

TEST(Device, KnowsItsProperties) {
    const Device& device = Device::Current();
    const DeviceFacts& facts = device.Facts;
    EXPECT_EQ(facts.Platform, "Linux");
    EXPECT_NE(facts.System.find("Linux"), std::string::npos);
    EXPECT_GT(facts.ProcessorCount, 0);
    EXPECT_GT(facts.ProcessorMhz, 100);
    EXPECT_GT(facts.MemoryMb, 100);
    EXPECT_GT(device.FreeMemory(), 1 << 20);
    // Free memory is in bytes, and the shift by 20 bits converts it to the unit of MemoryMb.
    EXPECT_LE(device.FreeMemory() >> 20, facts.MemoryMb);
    EXPECT_FALSE(facts.ApplicationVersion.empty());
}

TEST(Device, KnowsTheLanguagesOfLocales) {
    // The encoding after the dot and the modifier after @ don't matter. The territory decides
    // between the two kinds of Chinese, and "enx" shows that a matching beginning isn't enough.
    const std::pair<std::string_view, SystemLanguage> cases[] = {{"ru_RU.UTF-8", SystemLanguage::Russian},
                                                                 {"en", SystemLanguage::English},
                                                                 {"de_AT@euro", SystemLanguage::German},
                                                                 {"zh_TW.UTF-8", SystemLanguage::ChineseTraditional},
                                                                 {"zh_CN", SystemLanguage::ChineseSimplified},
                                                                 {"C.UTF-8", SystemLanguage::Unknown},
                                                                 {"", SystemLanguage::Unknown},
                                                                 {"enx", SystemLanguage::Unknown}};
    for (const auto& [locale, language] : cases) EXPECT_EQ(LanguageOf(locale), language) << locale;
}

}
}
