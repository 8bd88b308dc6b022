#pragma once

#include "client/hud/emotes/BattleSmiley.h"
#include "client/village/SmileyControllerClient.h"
#include "engine/ui/ScrollView.h"
#include "screens/shared/prices/Prices.h"
#include "screens/shared/subpanels/VillageBuildingSubpanel.h"
#include "ui/kit/PieceStates.h"

namespace ZR_Client::UI::Village {

/// An emote.
class ProfileCollectionSmileyBase : public UIBehaviourBase {
public:
    template <class T = void> using Task = Duskel::Async::Task<T>;
    using Token = base::CancellationToken;

    ActionNative<ProfileCollectionSmileyBase&> EventOnClick;

    void OnInit() override;
    virtual Task<> SetSmiley(::SmileyType type, Token token);
    ::SmileyType SmileyType() const noexcept { return m_type; }
    RECORD(ProfileCollectionSmileyBase)

protected:
    virtual void UpdateInfo() {}
    virtual void OnClick() { EventOnClick.SafeInvoke(*this); }

private:
    engine::Handle<engine::SceneObject> m_holder; // parent of the picture; null: the item itself

    ::SmileyType m_type{};
    engine::Handle<::BattleSmiley> BattleSmiley;
};

/// An emote in the list of those that the player has or can buy. Its buttons can be used once it is selected.
class ProfileCollectionSmiley final : public ProfileCollectionSmileyBase {
public:
    ActionNative<ProfileCollectionSmiley&> EventOnUseClick;

    void UpdateInfo() override;
    void SetSelection(bool isOn) { _selectionDummy->SetActive(isOn); }

    void OnUseClick() { EventOnUseClick.SafeInvoke(*this); }
    void OnBuyClick();
    void OnCancellClick() { SetSelection(false); }
    RECORD(ProfileCollectionSmiley)

private:
    void OnClick() override;

    engine::Handle<engine::SceneObject> _equippedIcon, _selectionDummy;
    engine::Handle<engine::SceneObject> _buyDummy, _equipDummy; // each with its button
    engine::Handle<PriceBehaviour> _priceBehaviour;
};

/// The player's emotes. Here, the player can buy new ones and choose which to use in battles.
class ProfileCollectionSubpanel final : public VillageBuildingSubpanel {
public:
    void Show() override;
    void Hide() override;
    void OnCancelSmileyReplaceClick() { EnabledReplaceMode(false); }
    void OnTryAgainClick() { Load(Token()); }
    void ShowCount();
    RECORD(ProfileCollectionSubpanel)

private:
    template <class T = void> using Task = Duskel::Async::Task<T>;

    Duskel::Async::FireAndForget Load(base::CancellationToken token);
    Task<> UpdateInfo(base::CancellationToken token);
    void RemoveAll();
    template <class T> T& AddCell(const base::Ref<T>& prototype, engine::SceneObject& holder);

    void OnSmileyClicked(ProfileCollectionSmileyBase& cell);
    void OnUseSmileyClicked(ProfileCollectionSmiley& cell);
    void OnEquippedClicked(ProfileCollectionSmileyBase& cell);
    void ReplaceSmiley(const engine::Handle<ProfileCollectionSmileyBase>& equipped, ::SmileyType newEmote);
    void EnabledReplaceMode(bool isOn);

    engine::Handle<engine::SceneObject> _equippedSmileysHolder, _allSmileysHolder;
    engine::Handle<ZRText> _collectedSmileysCount;
    base::Ref<ProfileCollectionSmileyBase> _profileCollectionSmileyBasePrototype;
    base::Ref<ProfileCollectionSmiley> _profileCollectionSmileyPrototype;
    BXList<engine::Handle<engine::SceneObject>> _hideWhenReplaceDummies;
    engine::Handle<engine::SceneObject> _replaceSmileyDummy;
    engine::Handle<ProfileCollectionSmileyBase> _replaceSmiley; // the emote to equip
    engine::Handle<engine::ScrollView> _scrollRect;
    engine::Handle<PieceStates> m_states;

    BXList<engine::Handle<ProfileCollectionSmileyBase>> EquippedSmileys;
    BXList<engine::Handle<ProfileCollectionSmiley>> AllSmileys;
    engine::Handle<ProfileCollectionSmiley> SelectedSmiley;
    bool m_isChoosingReplaced = false; // the player is choosing the emote to replace
};

/// The picture of an emote. Not used by any template yet.
class EmojiCollectionItem final : public UIBehaviourBase {
    RECORD(EmojiCollectionItem)

private:
    engine::Handle<engine::Image> _image;
};

}
