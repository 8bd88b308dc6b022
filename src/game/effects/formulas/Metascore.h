#pragma once

#include "core/collections/BXDictionary.h"
#include "game/battle/Forward.h"
#include "game/data/balance/EquipmentBalance.h"
#include "game/data/records/CharacterRecords.h"
#include "game/data/records/EquipmentRecords.h"

/// Rates the strength of a hired character, based on its dice throws and on the items that have replaced its initial
/// ones. The records are owned by the caller.
class CharacterMetascoreCalculator {
public:
    using Items = BXDictionary<int32_t, ZR_Core::EquipmentItemDesc>;

    CharacterMetascoreCalculator(const ZR_Core::CharacterDesc& character,
                                 const ZR_Core::CharacterEquipmentDesc& equipment,
                                 const ZR_Core::CharacterDefaultEquipmentDesc& defaultEquipment,
                                 const Items& equipmentItems)
        : m_character(character), m_equipment(equipment), m_defaultEquipment(defaultEquipment),
          m_equipmentItems(equipmentItems) {}

    int32_t Metascore() const;
    static int32_t GetDicesMetascore(int32_t healthIncrement, int32_t damageIncrement, int32_t ability1Level,
                                     int32_t ability2Level);
    static int32_t GetMetascore(int32_t dicesMetascore, int32_t itemsMetascore) {
        return dicesMetascore + itemsMetascore;
    }
    /// The metascore of an item crafted with this recipe and main material.
    static int32_t GetRecipeMetascore(const ZR_Core::RecipeDesc& recipe, MaterialQuality mainMaterialQuality);

private:
    int32_t ScoreOf(int32_t itemID) const;

    const ZR_Core::CharacterDesc& m_character;
    const ZR_Core::CharacterEquipmentDesc& m_equipment;
    const ZR_Core::CharacterDefaultEquipmentDesc& m_defaultEquipment;
    const Items& m_equipmentItems;
};

/// The combined metascore of several characters.
class PartyMetascoreCalculator {
public:
    template <class T> using ByCharacter = BXDictionary<int32_t, T>; // by DBID

    explicit PartyMetascoreCalculator(const BXList<base::Ref<DrakarCharacter>>& characters);
    /// Throws KeyNotFoundException if data is missing for one of the characters.
    PartyMetascoreCalculator(const BXList<ZR_Core::CharacterDesc>& characters,
                             const ByCharacter<ZR_Core::CharacterEquipmentDesc>& equipment,
                             const ByCharacter<ZR_Core::CharacterDefaultEquipmentDesc>& defaultEquipment,
                             const ByCharacter<CharacterMetascoreCalculator::Items>& equipmentItems);
    int32_t Metascore() const;

private:
    BXList<CharacterMetascoreCalculator> m_calculators;
};
