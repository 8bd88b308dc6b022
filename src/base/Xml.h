#pragma once

#include "base/Text.h"

#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace base {

/// An XML element with its first text and all its child elements. Comments and further texts are skipped.
struct XmlElement {
    std::string Name;
    std::vector<std::pair<std::string, std::string>> Attributes;
    std::vector<XmlElement> Children;
    std::string Text{}; ///< the first text in it; ToString writes it before the children

    /// Returns the root element. Throws FormatException if the text isn't valid XML.
    static XmlElement Parse(std::string_view text);
    std::string ToString() const;

    const XmlElement* FindChild(std::string_view name) const;
    /// Throws FormatException if there is no such child.
    const XmlElement& Child(std::string_view name) const;

    const std::string* FindAttribute(std::string_view name) const;
    /// Throws FormatException if there is no such attribute.
    const std::string& Attribute(std::string_view name) const;
    template <class T> T Attribute(std::string_view name) const { return ParseAs<T>(Attribute(name)); }
    template <class T> T Attribute(std::string_view name, T defaultValue) const {
        const std::string* text = FindAttribute(name);
        return text ? ParseAs<T>(*text) : std::move(defaultValue);
    }

    XmlElement& Add(XmlElement child) { return Children.emplace_back(std::move(child)); }

private:
    template <class T> static T ParseAs(const std::string& text) {
        if constexpr (std::is_same_v<T, std::string>)
            return text;
        else
            return base::Parse<T>(text);
    }
};

}
