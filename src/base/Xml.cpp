/*
 * Converts between XML text and a tree of XmlElement values, with pugixml as parser and printer.
 * Parse copies the pugixml document into the tree, so nothing points into the document afterwards,
 * and ToString builds a new document from the tree. The lookups scan the vectors in order, and the
 * throwing ones build on those that return null.
 */
#include "base/Xml.h"

#include "base/Errors.h"

#include <algorithm>
#include <sstream>

#include <pugixml.hpp>

namespace base {

namespace {
XmlElement Read(const pugi::xml_node& node) {
    // child_value() gives the first text or CDATA child, or "" if there is none. By default
    // pugixml drops text that is only white space, so the indentation before a child element
    // doesn't become Text.
    XmlElement element{node.name(), {}, {}, node.child_value()};
    for (const pugi::xml_attribute& attribute : node.attributes())
        element.Attributes.emplace_back(attribute.name(), attribute.value());
    for (const pugi::xml_node& child : node.children())
        if (child.type() == pugi::node_element) element.Children.push_back(Read(child));
    return element;
}
void Write(const XmlElement& element, pugi::xml_node parent) {
    pugi::xml_node node = parent.append_child(element.Name.c_str());
    for (const auto& [name, value] : element.Attributes) node.append_attribute(name.c_str()) = value.c_str();
    if (!element.Text.empty()) node.text().set(element.Text.c_str());
    for (const XmlElement& child : element.Children) Write(child, node);
}
}

XmlElement XmlElement::Parse(std::string_view text) {
    pugi::xml_document document;
    if (const pugi::xml_parse_result parsed = document.load_buffer(text.data(), text.size()); !parsed)
        throw FormatException(std::string(parsed.description()) + " at " + std::to_string(parsed.offset));
    // Text without a root element already fails to parse, so the root exists here.
    return Read(document.document_element());
}

std::string XmlElement::ToString() const {
    pugi::xml_document document;
    Write(*this, document);
    std::ostringstream text;
    document.save(text, "  ");
    return std::move(text).str();
}

const XmlElement* XmlElement::FindChild(std::string_view name) const {
    const auto child = std::ranges::find(Children, name, &XmlElement::Name);
    // The pointer leads into Children and is valid only until that vector changes. Of several
    // children with the same name, the first is found.
    return child == Children.end() ? nullptr : &*child;
}
const XmlElement& XmlElement::Child(std::string_view name) const {
    if (const XmlElement* child = FindChild(name)) return *child;
    throw FormatException("The element " + Name + " has no child " + std::string(name));
}

const std::string* XmlElement::FindAttribute(std::string_view name) const {
    const auto attribute = std::ranges::find(Attributes, name, [](const auto& pair) { return pair.first; });
    return attribute == Attributes.end() ? nullptr : &attribute->second;
}
const std::string& XmlElement::Attribute(std::string_view name) const {
    if (const std::string* value = FindAttribute(name)) return *value;
    throw FormatException("The element " + Name + " has no attribute " + std::string(name));
}

}
