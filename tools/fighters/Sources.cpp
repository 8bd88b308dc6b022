/*
 * Turns six XML tables into the fighters' animation, combo, attack and hit documents by means of
 * pugixml. The tables are parsed once in the constructor and then only read; each call returns a
 * new document that the caller owns. What depends on the fighter passes through RowOf, which
 * collects his attributes, and Fill, which inserts them into the texts. Nodes are light handles
 * into a document, so the helpers take them by value and still change the document itself.
 */
#include "tools/fighters/Sources.h"

#include "base/Errors.h"
#include "base/File.h"
#include "base/Format.h"
#include "base/Text.h"
#include "game/characters/animation/AnimationSystem.h"

namespace {

using pugi::xml_document, pugi::xml_node;

// pugixml reports errors through its result instead of throwing, so a failure is turned into an
// exception with the path and the reason. The temporary text may vanish after the call, since
// load_string copies it.
xml_document Read(const std::string& path) {
    xml_document document;
    if (const pugi::xml_parse_result parsed = document.load_string(base::ReadTextFile(path).c_str()); !parsed)
        throw base::FormatException(path + ": " + parsed.description());
    return document;
}

// An absent attribute, or an empty node, gives an empty string and no error. Callers that must
// tell absent from empty test the attribute itself.
std::string Get(const xml_node& node, const char* name) { return node.attribute(name).value(); }
// Appends a child with the attributes in the given order and returns it, so that calls can be
// nested or continued. pugixml copies the values, so temporary strings are fine here.
xml_node Add(xml_node parent, const char* name, std::initializer_list<std::pair<const char*, std::string>> attributes) {
    xml_node node = parent.append_child(name);
    for (const auto& [attribute, value] : attributes) node.append_attribute(attribute) = value.c_str();
    return node;
}

/// "0.2 0, 0.4 0.28"
std::vector<std::pair<std::string, float>> Pairs(const std::string& text) {
    std::vector<std::pair<std::string, float>> pairs;
    // An empty text has no parts and gives an empty list, which callers treat as no markers or no
    // movement.
    for (const std::string_view item : base::Split(text, ",", base::EmptyParts::Remove)) {
        const std::string_view pair = base::Trim(item);
        // The first blank separates the two halves; what follows it must be the number.
        const size_t blank = pair.find(' ');
        if (blank == pair.npos) throw base::FormatException("A pair of values is missing in '" + text + "'");
        pairs.emplace_back(pair.substr(0, blank), base::Parse<float>(pair.substr(blank)));
    }
    return pairs;
}

BXList<float> Keys(const std::string& text, float length) {
    BXList<float> keys;
    for (const auto& [time, value] : Pairs(text)) {
        // Only the first pair can find the list empty. If it starts later than 0, its value is put
        // at 0 too.
        if (keys.empty() && base::Parse<float>(time) > 0) keys = {0, value};
        keys.AddRange(BXList<float>{base::Parse<float>(time), value});
    }
    if (keys.empty()) keys = {0, 0};
    // Time and value alternate, so the last time is the last but one element. A curve that already
    // reaches the end gets no further key.
    if (keys[keys.size() - 2] < length) keys.AddRange(BXList<float>{length, keys.Last()});
    return keys;
}

std::string Fill(std::string text, const std::map<std::string, std::string>& row) {
    // Starts over from the beginning after each replacement, so a value may itself contain names
    // in braces. The loop ends when no opening brace is left.
    for (size_t open; (open = text.find('{')) != text.npos;) {
        const size_t close = text.find('}', open);
        const std::string name = text.substr(open + 1, close - open - 1);
        const auto value = row.find(name);
        // A misspelled name stops the generation instead of leaving braces in the output.
        if (value == row.end()) throw base::FormatException("No fighter has '" + name + "'.");
        text.replace(open, close - open + 1, value->second);
    }
    return text;
}
void FillAll(xml_node node, const std::map<std::string, std::string>& row) {
    // The loop variable is a handle, so assigning to it changes the document. pugixml copies the
    // text before the temporary string is destroyed.
    for (pugi::xml_attribute attribute : node.attributes()) attribute = Fill(attribute.value(), row).c_str();
    for (const xml_node& child : node.children()) FillAll(child, row);
}

// Ends the names of left-handed forms. Markers and arrows get it from the same place, so their
// names match.
constexpr std::string_view LeftHand = "_left";

}

Sources::Sources(const std::string& folder)
    : m_clips(Read(folder + "/clips.xml")), m_types(Read(folder + "/types.xml")), m_tasks(Read(folder + "/tasks.xml")),
      m_combos(Read(folder + "/combos.xml")), m_attacks(Read(folder + "/attacks.xml")),
      m_hits(Read(folder + "/hits.xml")) {}

// Keeps the order of the table.
std::vector<CharacterViewType> Sources::Types() const {
    std::vector<CharacterViewType> types;
    for (const xml_node& type : m_types.child("Types").children("Type"))
        types.push_back(base::ParseEnum<CharacterViewType>(Get(type, "Name")));
    return types;
}

Sources::Row Sources::RowOf(CharacterViewType type) const {
    Row row;
    const xml_node types = m_types.child("Types");
    // The order matters: attributes of the Types element are defaults, which those of the
    // fighter's own row then replace. If there is no such row, the search returns an empty node
    // without attributes and the defaults remain.
    for (const xml_node& node : {types, types.find_child_by_attribute("Type", "Name", base::EnumText(type).c_str())})
        for (const pugi::xml_attribute& attribute : node.attributes()) row[attribute.name()] = attribute.value();
    return row;
}

// ---- Clips

/// Each attack has a second form for who holds his weapon in the left hand.
template <class Action> static void ForEachClip(const xml_document& clips, Action action) {
    for (const xml_node& clip : clips.child("Clips").children("Clip")) {
        // MarkersOf names a clip whose markers are used instead of the clip's own. Only the
        // markers are borrowed; the action still receives the original clip.
        const std::string name = Get(clip, "Name"), like = Get(clip, "MarkersOf");
        const xml_node marked =
            like.empty() ? clip : clips.child("Clips").find_child_by_attribute("Name", like.c_str());
        std::string markers = Get(marked, "Markers");
        action(clip, name, markers);
        // Clips without a right-handed attack have a single form.
        if (markers.find("attack_right") == markers.npos) continue;
        // The loop runs over a list parsed beforehand, so the text can grow meanwhile. The
        // left-handed form has the markers of both hands, at equal times.
        for (const auto& [marker, frame] : Pairs(markers))
            if (marker.starts_with("attack_right"))
                markers += ", " + base::Replace(marker, "right", "left") + " " + base::ToText(frame);
        action(clip, name + std::string(LeftHand), markers);
    }
}

xml_document Sources::AnimationsInfo() const {
    xml_document document;
    xml_node animations = document.append_child("AnimationsInfo");
    ForEachClip(m_clips, [&](const xml_node&, const std::string& name, const std::string& markers) {
        // The Markers element is added even if the clip has none.
        xml_node list = Add(animations, "Animation", {{"Name", name}}).append_child("Markers");
        for (const auto& [marker, frame] : Pairs(markers))
            Add(list, "Marker", {{"Name", "mrk_" + marker}, {"Frame", base::ToText(frame)}});
    });
    return document;
}

CharacterArrows Sources::Arrows() const {
    CharacterArrows arrows;
    ForEachClip(m_clips, [&](const xml_node& clip, const std::string& name, const std::string&) {
        const float length = base::Parse<float>(Get(clip, "Length"));
        // Add returns the new element inside the list, so it is filled in place before the next
        // one is added.
        CharacterArrow& arrow = arrows.Arrows.Add({});
        arrow.Name = name + CharacterLocomotionDesc::CharArrowSuffix;
        arrow.m_animationName = name;
        // Sideways movement goes to X and forward movement to Z; a clip that lacks either
        // attribute gets a constant 0 there.
        arrow.m_positionX = Keys(Get(clip, "Right"), length);
        arrow.m_positionZ = Keys(Get(clip, "Forward"), length);
    });
    return arrows;
}

// ---- Fighters

xml_document Sources::AnimationSystem(CharacterViewType type) const {
    const Row row = RowOf(type);
    const xml_node source = m_tasks.child("Tasks");
    // Writes the time as a nested element, both for the system's default and for relations with
    // their own time.
    const auto addTime = [](xml_node parent, const char* name, const std::string& seconds) {
        Add(parent.append_child(name), "SwitchingTime", {{"Value", seconds}});
    };

    xml_document document;
    xml_node system = document.append_child("AnimationSystem");
    addTime(system, "DefaultCurveDamper", Get(source, "SwitchingTime"));
    xml_node layer = Add(system.append_child("Layers"), "Layer", {{"Name", "General"}});
    Add(layer, "InitTask", {{"Name", Get(source, "Init")}});
    // Both elements are created before they are filled, which puts Tasks ahead of Relations in the
    // output. The two loops can then append to them independently.
    xml_node tasks = layer.append_child("Tasks"), relations = layer.append_child("Relations");
    for (const xml_node& task : source.children("Task")) {
        xml_node added =
            Add(tasks, "Task", {{"Name", Get(task, "Name")}, {"type", Get(task, "Type")}, {"LoadingPolicy", "Auto"}});
        Add(added.append_child("Params"), "CanBreak", {{"Value", "true"}});
        Add(added.append_child("Groups"), "Group", {{"Name", Get(task, "Group")}});
        xml_node animations = added.append_child("Animations");
        // Only the clip's path is filled from the row. A torch adds a second animation, whose path
        // is the same for all fighters.
        Add(animations, "Animation", {{"path", Fill(Get(task, "Clip"), row)}});
        if (task.attribute("Torch")) Add(animations, "Animation", {{"path", Get(task, "Torch")}});
    }
    for (const xml_node& relation : source.children("Relation")) {
        // Attributes are copied by name, so a new one in the table has to be added here to reach
        // the output.
        xml_node added = Add(relations, "Relation",
                             {{"From", Get(relation, "From")}, {"To", Get(relation, "To")}, {"type", "Blend"}});
        // Written only if the table has it, since Get can't distinguish a missing attribute from
        // an empty one.
        if (relation.attribute("Sync")) added.append_attribute("Sync") = Get(relation, "Sync").c_str();
        if (const std::string seconds = Get(relation, "SwitchingTime"); !seconds.empty())
            addTime(added, "CurveDamper", seconds);
    }
    return document;
}

xml_document Sources::Combo(CharacterViewType type) const {
    const Row row = RowOf(type);
    xml_document document;
    // A document can't be copied by assignment; reset makes a deep copy, which leaves the table
    // intact for the next fighter.
    document.reset(m_combos);
    FillAll(document, row);
    // Those who don't fight keep their modes but lose the combos. remove_child deletes one match
    // per call and returns false when none is left, which ends the loop. Placeholders are filled
    // before this, so even these fighters need all attributes used in the combos.
    if (row.at("Fights") != "true")
        for (xml_node mode : document.child("Combos").children("Mode"))
            while (mode.remove_child("Combo")) {
            }
    return document;
}

xml_document Sources::AttacksInfo(CharacterViewType type) const {
    const Row row = RowOf(type);
    xml_document document;
    xml_node attacks = document.append_child("AttacksInfo");
    for (const xml_node& attack : m_attacks.child("Attacks").children("Attack")) {
        xml_node added = Add(attacks, "Attack", {{"TaskName", Get(attack, "TaskName")}});
        // Each of these attributes becomes a child element with the filled text as its Value.
        for (const char* part : {"PunchType", "GraphicEffectType", "SectorRange", "SectorAngle"})
            Add(added, part, {{"Value", Fill(Get(attack, part), row)}});
    }
    return document;
}

xml_document Sources::PunchToHit() const {
    xml_document document;
    xml_node map = document.append_child("PunchToHitMap");
    // The reference keeps the string returned by Get alive for the whole inner loop, whose names
    // are views into it.
    for (const xml_node& hit : m_hits.child("Hits").children("Hit"))
        for (const std::string& names = Get(hit, "Punches"); const std::string_view name : base::Split(names, ",")) {
            // A row with "a, b" yields two punches with equal reactions. The nodes are created
            // anew for each, because a node belongs to a single parent.
            xml_node punch = Add(map, "Punch", {{"Name", std::string(base::Trim(name))}});
            xml_node stand = punch.append_child("FightStand"), block = punch.append_child("FightBlock");
            for (const char* side : {"Front", "Back", "Left", "Right"}) {
                Add(stand, side, {{"Value", Get(hit, side)}});
                // The table has one reaction for blocked hits, which is written for each of the
                // four sides.
                Add(block, side, {{"Value", Get(hit, "Block")}});
            }
            Add(punch, "Dead", {{"Value", Get(hit, "Dead")}});
        }
    return document;
}
