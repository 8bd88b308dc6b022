/*
 * Builds the XML documents and arrows of the characters from six tables, which the constructor
 * reads and which stay unchanged afterwards. Documents for a single character first merge the
 * attributes of types.xml into a row and then replace names in braces by values of that row.
 * Markers and arrows both come from one walk over the clips, so they agree on the names, including
 * those of the left-handed versions. Format errors found here are thrown as exceptions, and
 * nothing is written to disk.
 */
#include "tools/characters/Sources.h"

#include "base/Errors.h"
#include "base/File.h"
#include "base/Format.h"
#include "game/characters/animation/AnimationSystem.h"

using base::XmlElement;

namespace {

XmlElement ReadXml(const std::string& path) {
    try {
        return XmlElement::Parse(base::ReadTextFile(path));
    } catch (const base::FormatException& error) {
        // The parser is given only the text, so the path is added here to tell which of the tables
        // is wrong.
        throw base::FormatException(path + ": " + error.what());
    }
}

/// Parses a list such as "slide_start 0.3, attack_right_start 0.4".
std::vector<std::pair<std::string, float>> ParsePairs(const std::string& text) {
    // Order and duplicates are kept. The first half stays text because it is a marker's name in
    // some lists and a time in others.
    std::vector<std::pair<std::string, float>> pairs;
    // Empty parts are dropped, so an empty text gives an empty list rather than an error.
    for (const std::string_view item : base::Split(text, ",", base::EmptyParts::Remove)) {
        const std::string_view pair = base::Trim(item);
        const size_t blank = pair.find(' ');
        if (blank == pair.npos) throw base::FormatException("A value is missing in '" + text + "'");
        pairs.emplace_back(pair.substr(0, blank), base::Parse<float>(pair.substr(blank)));
    }
    return pairs;
}

/// Returns times and values alternately, from 0 to the end of the clip.
BXList<float> MakeKeys(const std::string& text, float length) {
    // With a length of 0.8, "0.3 1.5" becomes 0, 1.5, 0.3, 1.5, 0.8, 1.5. Times are expected in
    // ascending order, as they aren't sorted.
    BXList<float> keys;
    for (const auto& [seconds, value] : ParsePairs(text)) {
        const float time = base::Parse<float>(seconds);
        // The first value also applies from the beginning of the clip up to its own time.
        if (keys.empty() && time > 0) keys = {0, value};
        keys.AddRange(BXList<float>{time, value});
    }
    // Without any pairs the character stays in place: the value is 0 from the start to the end.
    if (keys.empty()) keys = {0, 0};
    // The list ends with a time and its value, so the last time is the second element from the
    // end. If it lies before the end of the clip, the last value is held until then.
    if (keys[keys.size() - 2] < length) keys.AddRange(BXList<float>{length, keys.Last()});
    return keys;
}

// Replaces each name in braces by the row's attribute of that name. In "a{Trail}b" the braces are
// at 1 and 7, so 5 characters are looked up and 7 replaced. The search restarts at the beginning,
// so placeholders inside an inserted value are filled as well.
std::string FillPlaceholders(std::string text, const std::map<std::string, std::string>& row) {
    for (size_t open; (open = text.find('{')) != text.npos;) {
        const size_t close = text.find('}', open);
        const auto value = row.find(text.substr(open + 1, close - open - 1));
        if (value == row.end())
            throw base::FormatException("There is no attribute for the placeholder in '" + text + "'.");
        text.replace(open, close - open + 1, value->second);
    }
    return text;
}
// Changes the element in place, down to its deepest children. Only the values of attributes are
// filled, not names.
void FillAllPlaceholders(XmlElement& element, const std::map<std::string, std::string>& row) {
    for (auto& [name, value] : element.Attributes) value = FillPlaceholders(value, row);
    for (XmlElement& child : element.Children) FillAllPlaceholders(child, row);
}

// Returns a reference into `clips`, which must therefore outlive the result. If a name occurs
// twice, the first clip counts.
const XmlElement& FindClip(const XmlElement& clips, const std::string& name) {
    for (const XmlElement& clip : clips.Children)
        if (clip.Attribute("Name") == name) return clip;
    throw base::FormatException("There is no clip '" + name + "'.");
}

/// Calls `action` with each clip, its name and its markers. Each attack has a second version for characters with the
/// weapon in the left hand, with markers for both hands.
template <class Action> void ForEachClip(const XmlElement& clips, Action action) {
    for (const XmlElement& clip : clips.Children) {
        const std::string& name = clip.Attribute("Name");
        // A clip can borrow the markers of another one. This goes one step only: the other clip's
        // own MarkersOf isn't followed.
        const std::string* source = clip.FindAttribute("MarkersOf");
        const XmlElement& marked = source ? FindClip(clips, *source) : clip;
        std::string markers = marked.Attribute("Markers", std::string());
        // The action gets the clip itself even if its markers are borrowed, so length and movement
        // remain its own.
        action(clip, name, markers);
        if (markers.find("attack_right") == markers.npos) continue;
        // The pairs are parsed into a separate list before the loop starts, so appending to
        // `markers` doesn't affect it. "attack_right_start 0.4" gains ", attack_left_start 0.4".
        for (const auto& [marker, fraction] : ParsePairs(markers))
            if (marker.starts_with("attack_right"))
                markers += ", " + base::Replace(marker, "right", "left") + " " + base::ToText(fraction);
        action(clip, name + "_left", markers);
    }
}

// Serves both the default of the whole system and single relations, which differ only in the name
// of the outer element.
XmlElement MakeSwitchingTime(const std::string& parent, const std::string& seconds) {
    return {parent, {}, {{"SwitchingTime", {{"Value", seconds}}, {}}}};
}

}

// Reads all tables at once, so a malformed one stops the tool before it has written any output.
Sources::Sources(const std::string& folder)
    : m_clips(ReadXml(folder + "/clips.xml")), m_types(ReadXml(folder + "/types.xml")),
      m_tasks(ReadXml(folder + "/tasks.xml")), m_combos(ReadXml(folder + "/combos.xml")),
      m_attacks(ReadXml(folder + "/attacks.xml")), m_hits(ReadXml(folder + "/hits.xml")) {}

std::vector<CharacterViewType> Sources::Types() const {
    std::vector<CharacterViewType> types;
    for (const XmlElement& type : m_types.Children)
        types.push_back(base::ParseEnum<CharacterViewType>(type.Attribute("Name")));
    return types;
}

// The attributes of the root element are defaults. They are entered first so that the type's own
// attributes overwrite them: Fights="true" at the root and "false" at the type gives "false". A
// type without a row gets just the defaults.
Sources::Row Sources::RowOf(CharacterViewType type) const {
    Row row;
    for (const auto& [name, value] : m_types.Attributes) row[name] = value;
    for (const XmlElement& typeRow : m_types.Children)
        if (typeRow.Attribute("Name") == base::EnumText(type))
            for (const auto& [name, value] : typeRow.Attributes) row[name] = value;
    return row;
}

XmlElement Sources::AnimationsInfo() const {
    XmlElement animations{"AnimationsInfo", {}, {}};
    ForEachClip(m_clips, [&](const XmlElement&, const std::string& name, const std::string& markers) {
        // Clips without markers are listed too, with an empty list.
        XmlElement list{"Markers", {}, {}};
        for (const auto& [marker, fraction] : ParsePairs(markers)) // fractions of the clip's length
            list.Add({"Marker", {{"Name", "mrk_" + marker}, {"Frame", base::ToText(fraction)}}, {}});
        animations.Add({"Animation", {{"Name", name}}, {std::move(list)}});
    });
    return animations;
}

/// An arrow describes how the character moves during a clip.
CharacterArrows Sources::Arrows() const {
    CharacterArrows arrows;
    ForEachClip(m_clips, [&](const XmlElement& clip, const std::string& name, const std::string&) {
        // The left-handed version is made from the same clip, so it gets the same length and
        // movement under its own name.
        const float length = clip.Attribute<float>("Length");
        CharacterArrow& arrow = arrows.Arrows.Add({});
        arrow.Name = name + CharacterLocomotionDesc::CharArrowSuffix;
        arrow.m_animationName = name;
        arrow.m_positionX = MakeKeys(clip.Attribute("Right", std::string()), length);
        arrow.m_positionZ = MakeKeys(clip.Attribute("Forward", std::string()), length);
    });
    return arrows;
}

XmlElement Sources::AnimationSystem(CharacterViewType type) const {
    const Row row = RowOf(type);
    XmlElement tasks{"Tasks", {}, {}}, relations{"Relations", {}, {}};
    for (const XmlElement& source : m_tasks.Children) {
        if (source.Name == "Relation") {
            // The source is copied with all its attributes and then extended, so whatever the
            // table says about a relation is passed on.
            XmlElement& relation = relations.Add(source);
            relation.Attributes.emplace_back("type", "Blend");
            // Only relations with a time of their own get this element; the default for the system
            // is written at the end.
            if (const std::string* seconds = source.FindAttribute("SwitchingTime"))
                relation.Add(MakeSwitchingTime("CurveDamper", *seconds));
            continue;
        }
        // The clip's path may contain placeholders and so differ between characters, whereas the
        // torch's path below is taken literally.
        XmlElement animations{
            "Animations", {}, {{"Animation", {{"path", FillPlaceholders(source.Attribute("Clip"), row)}}, {}}}};
        if (const std::string* torch = source.FindAttribute("Torch"))
            animations.Add({"Animation", {{"path", *torch}}, {}});
        tasks.Add({"Task",
                   {{"Name", source.Attribute("Name")}, {"type", source.Attribute("Type")}, {"LoadingPolicy", "Auto"}},
                   {{"Params", {}, {{"CanBreak", {{"Value", "true"}}, {}}}},
                    {"Groups", {}, {{"Group", {{"Name", source.Attribute("Group")}}, {}}}},
                    std::move(animations)}});
    }
    const XmlElement init{"InitTask", {{"Name", m_tasks.Attribute("Init")}}, {}};
    const XmlElement layer{"Layer", {{"Name", "General"}}, {std::move(tasks), init, std::move(relations)}};
    return {"AnimationSystem",
            {},
            {MakeSwitchingTime("DefaultCurveDamper", m_tasks.Attribute("SwitchingTime")), {"Layers", {}, {layer}}}};
}

XmlElement Sources::Combo(CharacterViewType type) const {
    const Row row = RowOf(type);
    // Works on a copy, because the table is filled anew for each character.
    XmlElement combos = m_combos;
    FillAllPlaceholders(combos, row);
    // Characters who don't fight keep the empty modes. Fights must be present in the row, or at()
    // throws.
    if (row.at("Fights") != "true")
        for (XmlElement& mode : combos.Children) mode.Children.clear();
    return combos;
}

XmlElement Sources::AttacksInfo(CharacterViewType type) const {
    const Row row = RowOf(type);
    XmlElement attacks{"AttacksInfo", {}, {}};
    for (const XmlElement& source : m_attacks.Children) {
        XmlElement& attack = attacks.Add({"Attack", {{"TaskName", source.Attribute("TaskName")}}, {}});
        // Turns attributes of the table into child elements, each with its text in Value. These
        // may contain placeholders; TaskName is copied as it is.
        for (const char* part : {"PunchType", "GraphicEffectType", "SectorRange", "SectorAngle"})
            attack.Add({part, {{"Value", FillPlaceholders(source.Attribute(part), row)}}, {}});
    }
    return attacks;
}

XmlElement Sources::PunchToHit() const {
    XmlElement map{"PunchToHitMap", {}, {}};
    for (const XmlElement& source : m_hits.Children) {
        XmlElement stand{"FightStand", {}, {}}, block{"FightBlock", {}, {}};
        // While standing, the reaction depends on the side of the hit. For a block the table has a
        // single value, which is repeated for the four sides.
        for (const char* side : {"Front", "Back", "Left", "Right"}) {
            stand.Add({side, {{"Value", source.Attribute(side)}}, {}});
            block.Add({side, {{"Value", source.Attribute("Block")}}, {}});
        }
        const XmlElement dead{"Dead", {{"Value", source.Attribute("Dead")}}, {}};
        // One row can cover several punches separated by commas. Each gets its own copy of the
        // three elements, and blanks around the names are removed.
        for (const std::string_view name : base::Split(source.Attribute("Punches"), ","))
            map.Add({"Punch", {{"Name", std::string(base::Trim(name))}}, {stand, block, dead}});
    }
    return map;
}
