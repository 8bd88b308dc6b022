// Generates the files of all characters from the tables in content/config/characters. Must be run in the root of the
// checkout.

#include "base/File.h"
#include "core/serialization/JsonSerializer.h"
#include "game/characters/animation/CharacterLocomotionManager.h"
#include "game/data/util/ContentFiles.h"
#include "game/data/util/Pathes.h"
#include "tools/characters/Sources.h"

#include <iostream>

using ZR_Core::PlatformUtils::Pathes;

namespace {

void Save(const std::string& path, const base::XmlElement& document) {
    const std::filesystem::path file = std::filesystem::path(Pathes::ConfigPath) / path;
    std::filesystem::create_directories(file.parent_path());
    base::WriteFile(file, base::AsBytes(document.ToString()));
}

void MakeAnimations(const Sources& sources) {
    Save("characters/animations_info.xml", sources.AnimationsInfo());
    const auto storage = base::Make<AnimInfoStorage>();
    storage->InitFromXml();
    storage->SaveAsBin();

    // With the extension .json, the engine would treat the file as a template.
    const std::filesystem::path arrows =
        std::filesystem::path(Pathes::ResourcesPath) / (std::string(CharacterArrowContainer::Path) + ".txt");
    std::filesystem::create_directories(arrows.parent_path());
    base::WriteFile(arrows, base::AsBytes(JsonSerializer::ToJson(sources.Arrows())));
}

void MakeCharacter(const Sources& sources, CharacterViewType type) {
    const std::string folder = "characters/" + base::ToLower(base::EnumText(type)) + "/";
    Save(folder + "animation_system.xml", sources.AnimationSystem(type));
    Save(folder + "combo.xml", sources.Combo(type));
    Save(folder + "attacks_info.xml", sources.AttacksInfo(type));

    const auto system = base::Make<CharacterLocomotionDesc>();
    system->InitFromXML(type);
    system->SaveAsBin();
    const auto combos = base::Make<CharacterComboControllerDesc>();
    combos->InitFromXML(type);
    if (!combos->CheckAttackMarkers()) throw base::FormatException("Some attacks have no markers.");
    combos->SaveAsBin();
    const auto attacks = base::Make<AttacksInfo>();
    attacks->InitFromXML(type);
    attacks->SaveAsBin(type);
}

/// All characters use the swordsman's reactions to hits.
void MakeHits(const Sources& sources) {
    Save("characters/swordsman/punch_to_hit.xml", sources.PunchToHit());
    const auto hits = base::Make<PunchToHitInfo>();
    hits->InitFromXML(CharacterViewType::Swordsman);
    hits->SaveAsBin();
}

}

int main() try {
    Pathes::ConfigPath = "content/generated/config";
    Pathes::ResourcesPath = "content/generated/resources";
    // InitFromXML uses these two services: the content's files, and arrows, which describe how animations move a
    // character.
    const ZR_Core::ContentFiles content;
    CharacterArrowContainer arrows;
    BX::Core::SingletonManual<ICharacterArrowManager>::SetInstance(&arrows);

    const Sources sources("content/config/characters");
    MakeAnimations(sources);
    for (const CharacterViewType type : sources.Types()) MakeCharacter(sources, type);
    MakeHits(sources);
} catch (const std::exception& error) {
    std::cerr << "The character files can't be generated. " << error.what() << "\n";
    return 1;
}
