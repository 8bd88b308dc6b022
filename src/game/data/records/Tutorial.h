#pragma once

#include "game/data/records/VillageActions.h"
#include "game/data/records/VillageRecords.h"

namespace ZR_Core {

ENUM(TutorialStartType, int32_t, RewardTakenStart, ManualStart)

/// A part of a lesson.
struct TutorialScreenDesc {
    int32_t ID = 0;
    int32_t NextID = 0; // -1 ends the lesson
    BXList<RewardDesc> Rewards;
    RECORD(TutorialScreenDesc)
};

/// A lesson, such as the first battle or the smithy.
struct TutorialPackageDesc : BX::Core::IBalanceDesc {
    static constexpr const char* FileBaseName = "tutorial_packages";
    int32_t ID = -1;
    int32_t StartScreenID = -1;
    BXList<TutorialScreenDesc> TutorialScreenDescs;
    int32_t RequiredTask = -1; // its reward must have been claimed; -1 if there is none
    TutorialStartType StartType = TutorialStartType::RewardTakenStart;
    bool CanReUse = false;
    int32_t SortingID = -1;                                       // no effect
    int32_t RequiredCharactersCount = 0;                          // no effect
    BXDictionary<int32_t, TutorialScreenDesc> TutorialScreenDict; // by ID
    RECORD(TutorialPackageDesc)

    /// Throws ArgumentException if two screens have the same ID.
    void OnDeserialization();
};

/// A player's progress in a lesson.
struct TutorialDataDesc {
    int32_t AccountID = 0;
    int32_t PackageID = 0;
    int32_t CurrentScreenID = 0; // -1 once the lesson is finished
    WIRE_RECORD(TutorialDataDesc)
};

/// The result of a training battle.
struct TutorialBattleData {
    BattleResultDesc BattleResult;
    PlayerBattleResultDesc PlayerBattleResult;
    VillageActionBattleEndData BattleEndData;
    WIRE_RECORD(TutorialBattleData)
};

/// The initial contents of a village.
struct StartVillage {
    int32_t Silver = 0;
    int32_t Gold = 0;
    int32_t AdditionalCharacterSlotsCount = 0;
    int32_t DrakkarHeadId = 0;
    BXList<MaterialDesc> Materials;
    BXList<RuneDesc> Runes;
    BXList<GlyphDesc> Glyphs;
    SmithyDesc SmithDesc;
    ZR_Core::ShrineDesc ShrineDesc;
    ZR_Core::GreatHallDesc GreatHallDesc;
    ZR_Core::ArsenalDesc ArsenalDesc;
    ZR_Core::DrakkarDesc DrakkarDesc;
    ZR_Core::KnorrDesc KnorrDesc;
    ZR_Core::VidezevudDesc VidezevudDesc;
    ZR_Core::LocketDesc LocketDesc;
    int32_t Valor = 0;
};

/// The initial village and possessions of a new player.
struct PlayerBalanceDesc : BX::Core::IBalanceDesc, StartVillage {
    static constexpr const char* FileBaseName = "host_player";
    int32_t OneRow = 0; // the key of the only row in the database table
    AvatarType Avatar = FirstAvatar;
    bool NeedAddCharacters = false;          // no effect
    int32_t FirstCharacterAlreadyBought = 0; // no effect
    BXList<int32_t> OpenedComicEpisodes;
    std::string AvatarUrl;
    RECORD(PlayerBalanceDesc)
};

}
