#include "game/data/util/LuckCalculator.h"

#include "game/data/records/VillageRecords.h"

namespace ZR_Core::Utils {

float LuckCalculator::GetLuckForCharacter(const BXList<CharacterLevelUpDesc>& levelUps) {
    if (levelUps.empty()) return 0;
    float sum = 0; // four dice show 1 to 6 each, so a level-up adds 0 to 20
    for (const CharacterLevelUpDesc& dice : levelUps)
        sum += dice.HealthDiceValue + dice.DamageDiceValue + dice.Ability1DiceValue + dice.Ability2DiceValue - 4;
    return sum * 5 / levelUps.Count();
}

float LuckCalculator::GetLuckForSquad(const BXDictionary<int32_t, BXList<CharacterLevelUpDesc>>& levelUps,
                                      const std::function<bool(int32_t)>& isCounted) {
    float sum = 0;
    int32_t count = 0;
    for (const auto& [characterId, characterLevelUps] : levelUps) {
        const float luck = isCounted(characterId) ? GetLuckForCharacter(characterLevelUps) : 0;
        sum += luck;
        if (luck != 0) ++count;
    }
    return count == 0 ? 0 : sum / count;
}

/// Each level-up of a raid's defender adds 1 to 21 points to each of the four skills, not 1 to 6 like a hero's dice.
/// The luck is 0 if it was always 1 point, and 100 if it was always 21.
static float LuckOf(const RaidCharacterDesc& character) {
    const int32_t levelUps = character.Level - 1;
    const float pointsAboveMinimum = character.Ability1Level + character.Ability2Level + character.HealthIncrement +
                                     character.DamageIncrement - 4 * levelUps;
    return levelUps < 1 ? 0 : pointsAboveMinimum * 100 / (80 * levelUps);
}

float LuckCalculator::GetLuckForRaid(const RaidProgressDesc& raid) {
    if (raid.RaidCharacters.empty()) return 0;
    float sum = 0;
    for (const RaidCharacterDesc& character : raid.RaidCharacters) sum += LuckOf(character);
    return sum / raid.RaidCharacters.Count();
}

}
