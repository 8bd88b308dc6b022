#pragma once

#include "base/Enum.h"
#include "core/utils/RandomUtils.h"
#include "engine/animation/Animation.h"
#include "engine/render/ParticleSystem.h"
#include "game/data/kinds/VillageTypes.h"
#include "screens/shared/stage/GamepadItems.h"
#include "screens/shared/stage/UnpackedCards.h"

/// A sack on a stage, which the player opens with a tap. The village host determines its contents, which come out one
/// by one in random order. The templates are `templates/ui/bag_of_materials` and `bag_of_runes`.
class UnpackableSack : public UIBehaviourBase {
public:
    /// WaitForUnpack: open, but the contents aren't known yet. NonUnpackable: hasn't arrived yet.
    INNER_ENUM(State, int32_t, Packed, WaitForUnpack, Unpacked, Emptied, NonUnpackable)

    ActionNative<State> EventSackStateChanged;
    /// Raised when the sack opens, to request its contents. The second argument: how many sacks it stands for.
    ActionNative<UnpackableSack&, int32_t> EventUnpacked;
    ActionNative<UnpackableSack&> EventPullout; ///< the next item has to be taken out
    ActionNative<UnpackableSack&> EventEmptied;
    ActionNative<UnpackableSack&> EventClicked; ///< invoked on every click

    void OnInit() override;

    ZR_Core::CraftingResourceType CraftingResourceType() const noexcept { return m_craftingResourceType; }
    State CurrentState() const noexcept { return m_state; }
    void SetCurrentState(State state);

    void StartIdle() { m_animation->Play(GetClipName("s_idle")); } // such as "sack_materials_idle"
    void Unpack(int32_t count);
    void Pullout();
    void Empty();
    void OnClick();
    /// Moves the next random item to `card`. The sack is empty after the last one.
    virtual void PullRandomInto(UnpackedResourceCard& card) = 0;

    // Called at the end of the clips.

    void OnUnpackAnimationFinished();
    void OnEmptyAnimationFinished();
    RECORD(UnpackableSack)

protected:
    explicit UnpackableSack(ZR_Core::CraftingResourceType type) : m_craftingResourceType(type) {}

    /// A sack without contents counts as empty immediately.
    template <class T> void Fill(BXList<T>& items, const BXList<T>& from) {
        items = from;
        SetCurrentState(State::Unpacked);
        if (items.empty()) Empty();
    }
    template <class T> T PullRandom(BXList<T>& items, std::string_view name) {
        if (m_state != State::Unpacked) ThrowNotUnpacked(name);
        const int32_t index = BX::Core::RandomUtils::GetRandomNumber(0, items.Count());
        const T item = items[index];
        items.RemoveAt(index);
        if (items.empty()) Empty();
        return item;
    }

private:
    /// For the ending "s_open", returns "sack_materials_open" or "sack_runes_open".
    std::string GetClipName(std::string_view ending) const;
    static void ThrowNotUnpacked(std::string_view name);

    engine::Handle<engine::Animation> m_animation;
    engine::Handle<engine::ParticleSystem> m_unpackingEffect, m_pulloutEffect, m_emptyEffect;

    const ZR_Core::CraftingResourceType m_craftingResourceType;
    State m_state = State::NonUnpackable;
};

class UnpackableMaterialsSack final : public UnpackableSack {
public:
    UnpackableMaterialsSack() : UnpackableSack(ZR_Core::CraftingResourceType::Material) {}

    const BXList<ZR_Core::MaterialDesc>& Materials() const noexcept { return m_materials; }
    void SetContents(const BXList<ZR_Core::MaterialDesc>& materials) { Fill(m_materials, materials); }
    ZR_Core::MaterialDesc PullRandomMaterial() { return PullRandom(m_materials, "material"); }
    void PullRandomInto(UnpackedResourceCard& card) override { card.SetInfo(PullRandomMaterial()); }
    RECORD(UnpackableMaterialsSack)

private:
    BXList<ZR_Core::MaterialDesc> m_materials;
};

class UnpackableRunesSack final : public UnpackableSack {
public:
    UnpackableRunesSack() : UnpackableSack(ZR_Core::CraftingResourceType::Rune) {}

    const BXList<ZR_Core::RuneDesc>& Runes() const noexcept { return m_runes; }
    void SetContents(const BXList<ZR_Core::RuneDesc>& runes) { Fill(m_runes, runes); }
    ZR_Core::RuneDesc PullRandomRune() { return PullRandom(m_runes, "rune"); }
    void PullRandomInto(UnpackedResourceCard& card) override { card.SetInfo(PullRandomRune()); }
    RECORD(UnpackableRunesSack)

private:
    BXList<ZR_Core::RuneDesc> m_runes;
};

/// Lets gamepads select and click a sack, from its arrival until it is empty.
class GamepadSack final : public StageSelectableItem {
public:
    void OnInit() override;
    RECORD(GamepadSack)

private:
    void OnSackStateChanged(UnpackableSack::State state);

    engine::Handle<UnpackableSack> m_sack;
};
