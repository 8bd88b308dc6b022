#pragma once

#include "game/data/balance/Characters.h"
#include "game/data/balance/Leagues.h"
#include "game/data/records/PlayerRecords.h"
#include "screens/results/ProgressDataBase.h"

/// The player's trophies across the leagues. For new players, counts battles instead.
class PlayerTrophiesProgress final : public ProgressDataBase<ZR_Core::ILeagueSettings> {
public:
    PlayerTrophiesProgress(const Level& league, int32_t value, bool isFalling) : ProgressDataBase(league, value) {
        m_isFalling = isFalling;
        SetCurrentLevel(league);
    }
    int32_t MinValue() const override { return Current()->Value.MinCount; }
    int32_t MaxValue() const override { return Current()->Value.MaxCount; }
    /// False at the maximum number of trophies, unless they are falling.
    bool CanUpgrade() const override;
    bool IsClampedInCurrentLevelRange() const override { return false; }

private:
    Level GetNext(const ZR_Core::ILeagueSettings& league) const override;
    Level GetPrev(const ZR_Core::ILeagueSettings& league) const override;

    bool m_isFalling = false;
};

/// The player's fame across the account levels. In spite of the name, this isn't the characters' valor.
class PlayerValorProgress final : public ProgressDataBase<ZR_Core::PlayerLevelDesc> {
public:
    PlayerValorProgress(const Level& level, int32_t fame) : ProgressDataBase(level, fame) { SetCurrentLevel(level); }
    int32_t MinValue() const override { return Current()->NeededPoints; }
    int32_t MaxValue() const override { return Next() ? Next()->NeededPoints : MinValue(); }
    bool IsClampedInCurrentLevelRange() const override { return true; }

private:
    Level GetNext(const ZR_Core::PlayerLevelDesc& level) const override;
    Level GetPrev(const ZR_Core::PlayerLevelDesc& level) const override;
};

/// A character's valor, up to the level limit of the player's ship.
class CharacterValorProgress final : public ProgressDataBase<ZR_Core::CharacterLevelDesc> {
public:
    CharacterValorProgress(const Level& level, int32_t valor) : ProgressDataBase(level, valor) {
        SetCurrentLevel(level);
    }
    int32_t MinValue() const override { return Current()->NeededValor; }
    int32_t MaxValue() const override { return Next() ? Next()->NeededValor : MinValue(); }
    bool CanUpgrade() const override { return Next() && Current()->Level < MaxLevel(); }
    bool IsClampedInCurrentLevelRange() const override { return true; }

    /// The maximum level that the ship currently allows.
    static int32_t MaxLevel();

private:
    Level GetNext(const ZR_Core::CharacterLevelDesc& level) const override;
    Level GetPrev(const ZR_Core::CharacterLevelDesc& level) const override;
};
