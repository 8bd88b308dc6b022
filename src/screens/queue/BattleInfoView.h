#pragma once

#include "engine/ui/Image.h"
#include "game/data/balance/VillageBalance.h"
#include "game/data/records/CharacterRecords.h"
#include "ui/panels/UIBehaviour.h"
#include "ui/texts/ZRText.h"
#include "village/Forward.h"

/// A slot on the ship with its character.
class BattleInfoCharacterView final : public UIBehaviour {
public:
    /// Null for an empty slot.
    void UpdateCharacter(const ZR_Core::CharacterDesc* character);
    RECORD(BattleInfoCharacterView)

private:
    engine::Handle<engine::Image> _image;
    base::Ref<engine::Sprite> _emptySprite;
};

/// The ship's figurehead and its effect.
class BattleInfoDrakkarHeadView final : public UIBehaviour {
public:
    void UpdateInfo(const ZR_Core::DrakkarHeadBalanceDesc& head);
    RECORD(BattleInfoDrakkarHeadView)

private:
    engine::Handle<engine::Image> _drakkarHeadTypeIcon;
    engine::Handle<ZRText> _nameText, _descText;
};

/// A slot of the locket, which holds the glyphs for battles.
class BattleInfoGlyphView final : public UIBehaviour {
public:
    void OnInit() override;
    /// Called when a glyph changes in any slot of the locket. Ignores all slots except `_index`.
    void UpdateGlyph(int32_t index, const base::Ref<VillageGlyph>& previous, const base::Ref<VillageGlyph>& glyph);
    RECORD(BattleInfoGlyphView)

private:
    engine::Handle<engine::Image> _glyphTypeIcon, _glyphFormIcon, _glyphCountPatchIcon;
    engine::Handle<ZRText> _countText;
    int32_t _index = 0; // of the slot
};

/// The characters, glyphs and figurehead that the player takes into battle, with links to the buildings where they can
/// be changed.
class BattleInfoView final : public UIBehaviourBase {
public:
    void OnInit() override;
    void OnDeInit() override;

    void OnCharactersClicked();
    void OnGlyphsClicked();
    void OnDrakkarHeadClicked();
    RECORD(BattleInfoView)

private:
    void OnAppearStart() override { SetButtonsInteractable(true); }
    void UpdateCharacters();
    void UpdateMetascore();
    /// Returns false if the player is already on the way to a building.
    bool TryStartLeaving();
    void SetButtonsInteractable(bool isInteractable);
    void GoTo(VillageBuildingType building, std::function<void()> then);

    engine::Handle<ZRText> _mighText; // the metascore
    engine::Handle<BattleInfoDrakkarHeadView> _battleInfoDrakkarHeadView;
    BXList<engine::Handle<BattleInfoGlyphView>> _battleInfoGlyphViews;
    BXList<engine::Handle<BattleInfoCharacterView>> _battleInfoCharacterViews;
    BXList<engine::Handle<BX::Core::Engine::UILegacy::Control>> _infoButtons;
    bool m_isLeaving = false;
};
