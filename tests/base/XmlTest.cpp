/*
 * Tests XmlElement in both directions: special characters must survive writing and parsing, and a
 * lookup that finds nothing must throw FormatException unless the caller passes a default.
 */
#include "base/Xml.h"

#include "base/Errors.h"

#include <gtest/gtest.h>

namespace base {
namespace {

TEST(Xml, ReadsItsOwnOutput) {
    const XmlElement sword{
        "Weapon", {{"Name", "<Gram> & \"son\""}, {"Length", "1.5"}}, {{"Rune", {}, {}, "Tyr & Odin"}}};
    const XmlElement read = XmlElement::Parse(sword.ToString());
    EXPECT_EQ(read.Attribute("Name"), "<Gram> & \"son\"");
    EXPECT_EQ(read.Attribute<float>("Length"), 1.5f);
    EXPECT_EQ(read.Attribute<int32_t>("Price", 7), 7);
    EXPECT_EQ(read.Child("Rune").Text, "Tyr & Odin");
}

TEST(Xml, ReportsMissingElements) {
    // The declaration, the comments and the loose text must not become children, which leaves only
    // Item.
    const XmlElement list = XmlElement::Parse("<?xml version='1.0'?><!-- all --><List>text<!-- none --><Item/></List>");
    EXPECT_EQ(list.Children.size(), 1u);
    EXPECT_THROW(list.Child("Rune"), FormatException);
    EXPECT_THROW(list.Attribute("Name"), FormatException);
    EXPECT_THROW(XmlElement::Parse("<List><Item></List>"), FormatException);
}

}
}
