#include "game/characters/locomotion/CharacterLocomotion.h"

#include "core/diagnostics/Assert.h"

int32_t CharacterLocomotionHuman::GetTagByName(std::string_view name) {
    if (name.empty()) return 0;
    if (const std::optional<Tags> tag = base::TryParseEnum<Tags>(name)) return static_cast<int32_t>(*tag);
    BX::Core::Assert::Throw(base::Format("Unknown tag name '{0}'!", name));
    return 0;
}
