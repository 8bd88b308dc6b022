/*
 * Fills the emote page with two lists of cells, the equipped emotes and those available, and runs
 * buying and equipping from them. Showing the page starts a load that asks the shared controller
 * for the emotes, rebuilds both lists and then shows the ready or the failed state. Cells report
 * clicks through events, and the page remembers the selected cell. A "use" click starts replace
 * mode, in which the next click on an equipped cell starts the exchange. Cells copy no ownership
 * data but read it from the controller in UpdateInfo, so that must run again after an action
 * changes it.
 */
#include "screens/profile/ProfileCollection.h"

#include "app/assets/AssetPathProvider.h"
#include "app/assets/AssetProvider.h"
#include "app/texts/StringExt.h"
#include "app/web/RequestFailure.h"
#include "base/Describe.h"
#include "client/village/PlayersVillage.h"
#include "client/village/actions/SeasonActions.h"
#include "engine/template/Instantiate.h"
#include "screens/shared/prices/Purchase.h"
#include "ui/panels/PanelExtentions.h"
#include "ui/touch/Control.h"

namespace ZR_Client::UI::Village {

template <class T = void> using Task = Duskel::Async::Task<T>;
using engine::Handle;

DESCRIBE(ProfileCollectionSmileyBase, Base<UIBehaviourBase>, m_holder)
DESCRIBE(ProfileCollectionSmiley, Base<ProfileCollectionSmileyBase>, _equippedIcon, _selectionDummy, _buyDummy,
         _equipDummy, _priceBehaviour, OPERATION(OnUseClick), OPERATION(OnBuyClick), OPERATION(OnCancellClick))
DESCRIBE(ProfileCollectionSubpanel, Base<VillageBuildingSubpanel>, _equippedSmileysHolder, _allSmileysHolder,
         _collectedSmileysCount, _profileCollectionSmileyBasePrototype, _profileCollectionSmileyPrototype,
         _hideWhenReplaceDummies, _replaceSmileyDummy, _replaceSmiley, _scrollRect, m_states,
         OPERATION(OnCancelSmileyReplaceClick), OPERATION(OnTryAgainClick))
DESCRIBE(EmojiCollectionItem, Base<UIBehaviourBase>, _image)

static SmileyControllerClient& Smileys() { return PlayerEmotes(); }

// ---- Item

void ProfileCollectionSmileyBase::OnInit() {
    // An item without a control gets no subscription here, so it is just a picture.
    if (Control()) m_subscriptions.Add(Control()->EventClick, Method<&ProfileCollectionSmileyBase::OnClick>(this));
}

// Calls may overlap, and the last type wins. If emote A is requested and then B, m_type is B when
// A's load ends, so A's picture is destroyed and only B's is kept.
Task<> ProfileCollectionSmileyBase::SetSmiley(::SmileyType type, base::CancellationToken token) {
    if (BattleSmiley) engine::Destroy(BattleSmiley->GetObject());
    m_type = type;
    // The item can be destroyed while the picture loads. After the wait, this handle must be
    // checked before a member is read, hence its place at the front of both conditions.
    const Handle self(this);
    const auto holder = m_holder ? m_holder : Handle(GetObject());
    const auto smiley = co_await BX::Core::Engine::AssetProvider::Instance().LoadSceneObjectAsync<::BattleSmiley>(
        AssetPathProvider::Emoji(type), {}, {.Parent = holder, .WorldPositionStays = false});
    if (!self || m_type != type || token.IsCancellationRequested()) engine::Destroy(smiley->GetObject());
    // Throwing instead of returning also ends the loop of a caller that awaits one item after
    // another.
    token.ThrowIfCancellationRequested();
    if (!self || m_type != type) co_return; // the object is gone, or shows another emote by now
    BattleSmiley = smiley;
    UpdateInfo();
}

// An owned emote shows either the equipped icon or the equip button, and one that isn't owned
// shows the buy button. Both facts are read afresh, so calling this again is enough after a
// purchase or an exchange.
void ProfileCollectionSmiley::UpdateInfo() {
    const bool isOwned = Smileys().AllPlayerSmileys.Contains(SmileyType());
    const bool isEquipped = Smileys().UsedPlayerSmileys.Contains(SmileyType());
    _equippedIcon->SetActive(isEquipped);
    _equipDummy->SetActive(isOwned && !isEquipped);
    _buyDummy->SetActive(!isOwned);
    _priceBehaviour->SetInfo(Smileys().SmileyPrice(), ResourceType::Premium, /*useEnoughResourceColor*/ false);
}

/// An emote that is already equipped has no further actions. Clicking another one twice buys or equips it.
void ProfileCollectionSmiley::OnClick() {
    if (Smileys().UsedPlayerSmileys.Contains(SmileyType())) return;
    // The selection dummy doubles as the selected flag. The first click only raises EventOnClick,
    // whose handler in the page turns the dummy on, and the second click then gets past this line.
    if (!_selectionDummy->IsActive()) return ProfileCollectionSmileyBase::OnClick();
    Smileys().AllPlayerSmileys.Contains(SmileyType()) ? OnUseClick() : OnBuyClick();
}

/// Asks for confirmation, because the list reappears under the player's finger when they cancel equipping an emote.
void ProfileCollectionSmiley::OnBuyClick() {
    const Cost cost{ResourceType::Premium, Smileys().SmileyPrice()};
    // The cell may be gone by the time the player confirms, so the callback holds a handle and a
    // copy of the type. The handle is checked again after the purchase, because a reload in
    // between replaces the cells.
    const auto buy = [self = Handle(this), type = SmileyType()] {
        if (!self || !self->Panel()) return;
        PanelExtentions::DoOnceAsync(
            *self->Panel(), [type] { return PlayerActions::BuyEmote(type); },
            [self] {
                if (!self) return;
                self->UpdateInfo();
                if (const auto page = engine::As<ProfileCollectionSubpanel>(self->Panel())) page->ShowCount();
            });
    };
    // The text and the Cost callback share the price read above, so the player pays what the board
    // showed.
    Purchase{.Board = UIMessageBoardType::ConfirmBuy,
             .Args = Purchase::MakeArgs({StringExt::Translate("smiley_type")}, cost),
             .Cost = [cost] { return cost; },
             .SourceID = "BuySmiley",
             .Buy = buy}
        .Confirm();
}

// ---- Collection

void ProfileCollectionSubpanel::Show() {
    VillageBuildingSubpanel::Show();
    EnabledReplaceMode(false);
    Load(Token());
}

void ProfileCollectionSubpanel::Hide() {
    EnabledReplaceMode(false);
    VillageBuildingSubpanel::Hide();
}

// Nobody awaits this coroutine, so request failures must be turned into the failed state here.
// Other exceptions are rethrown and leave the state as it was.
Duskel::Async::FireAndForget ProfileCollectionSubpanel::Load(base::CancellationToken token) {
    m_states->Show(PieceState::Loading);
    PieceState result = PieceState::Ready;
    try {
        co_await Smileys().GetSmileysAsync(token);
        // Checked before UpdateInfo, which begins by removing the current cells: a cancelled load
        // must not clear lists that a newer one may be filling.
        token.ThrowIfCancellationRequested();
        co_await UpdateInfo(token);
    } catch (...) {
        if (!ZR_Client::IsRequestFailure(std::current_exception())) throw;
        result = PieceState::Failed;
    }
    if (!token.IsCancellationRequested()) m_states->Show(result);
}

// Creates a cell and registers its behaviours with the panel. RemoveAll undoes both steps.
template <class T> T& ProfileCollectionSubpanel::AddCell(const base::Ref<T>& prototype, engine::SceneObject& holder) {
    T& cell = engine::Instantiate(*prototype, {.Parent = Handle(holder)});
    AddBehaviours(cell.GetObject());
    return cell;
}

// Builds the lists one cell at a time, waiting for each picture. A cell joins its list before the
// wait, so if the load is cancelled or fails midway, the next RemoveAll still finds it.
Task<> ProfileCollectionSubpanel::UpdateInfo(base::CancellationToken token) {
    RemoveAll();
    // Loops over a copy, because an exchange during one of the waits can change the controller's
    // list.
    for (const ::SmileyType type : BXList(Smileys().UsedPlayerSmileys)) {
        auto& cell = AddCell(_profileCollectionSmileyBasePrototype, *_equippedSmileysHolder);
        cell.EventOnClick += Method<&ProfileCollectionSubpanel::OnEquippedClicked>(this);
        EquippedSmileys.Add(cell);
        co_await cell.SetSmiley(type, token);
    }
    ShowCount();
    for (const ::SmileyType type : Smileys().AllAvailableSmileys()) {
        auto& cell = AddCell(_profileCollectionSmileyPrototype, *_allSmileysHolder);
        cell.EventOnClick += Method<&ProfileCollectionSubpanel::OnSmileyClicked>(this);
        cell.EventOnUseClick += Method<&ProfileCollectionSubpanel::OnUseSmileyClicked>(this);
        cell.SetSelection(false);
        AllSmileys.Add(cell);
        co_await cell.SetSmiley(type, token);
    }
}

void ProfileCollectionSubpanel::ShowCount() {
    _collectedSmileysCount->SetText(StringExt::SetMessageArgs(StringExt::Translate("lbl_collected_emojis"),
                                                              Smileys().AllPlayerSmileys.Count(),
                                                              Smileys().AllAvailableSmileys().Count()));
}

// The member lists are emptied before their cells are destroyed, so they don't hold dying cells
// meanwhile. The selection points into one of them and has to be reset too.
void ProfileCollectionSubpanel::RemoveAll() {
    const auto remove = [this](const auto& cells) {
        for (const auto& cell : cells) {
            RemoveBehavioursImmediate(cell->GetObject());
            engine::Destroy(cell->GetObject());
        }
    };
    remove(std::exchange(EquippedSmileys, {}));
    remove(std::exchange(AllSmileys, {}));
    SelectedSmiley = nullptr;
}

// ---- Equipping: the player selects an emote, then the one that it replaces

void ProfileCollectionSubpanel::OnSmileyClicked(ProfileCollectionSmileyBase& cell) {
    if (SelectedSmiley) SelectedSmiley->SetSelection(false);
    // The cast throws for a plain base cell. That can't happen, as this handler is only attached
    // to cells of the full list.
    SelectedSmiley = dynamic_cast<ProfileCollectionSmiley&>(cell);
    SelectedSmiley->SetSelection(true);
}

// Selecting the cell first matters, since OnEquippedClicked later takes the new emote from
// SelectedSmiley.
void ProfileCollectionSubpanel::OnUseSmileyClicked(ProfileCollectionSmiley& cell) {
    OnSmileyClicked(cell);
    EnabledReplaceMode(true);
    _scrollRect->SetVerticalPosition(1); // the top
    PanelExtentions::ProcessBackgroundTaskAsync(
        *this, [preview = _replaceSmiley, type = cell.SmileyType()](base::CancellationToken token) {
            return preview->SetSmiley(type, std::move(token));
        });
}

void ProfileCollectionSubpanel::OnEquippedClicked(ProfileCollectionSmileyBase& cell) {
    if (!m_isChoosingReplaced || !SelectedSmiley) return;
    // Leaving replace mode before the request starts keeps a second click on an equipped emote
    // from starting another exchange.
    EnabledReplaceMode(false);
    const ::SmileyType newEmote = SelectedSmiley->SmileyType();
    PanelExtentions::DoOnceAsync(
        *this, [=, previous = cell.SmileyType()] { return PlayerActions::EquipEmote(newEmote, previous); },
        [=, this, equipped = Handle(cell)] { ReplaceSmiley(equipped, newEmote); });
}

void ProfileCollectionSubpanel::ReplaceSmiley(const Handle<ProfileCollectionSmileyBase>& equipped,
                                              ::SmileyType newEmote) {
    // An exchange changes two cells, the emote now equipped and the one it replaced, so all are
    // refreshed. Only the equipped slot needs a new picture, and it is skipped if a reload has
    // removed it.
    for (const auto& cell : AllSmileys) cell->UpdateInfo();
    if (SelectedSmiley) SelectedSmiley->SetSelection(false);
    if (equipped)
        PanelExtentions::ProcessBackgroundTaskAsync(
            *this, [=](base::CancellationToken token) { return equipped->SetSmiley(newEmote, std::move(token)); });
}

void ProfileCollectionSubpanel::EnabledReplaceMode(bool isOn) {
    m_isChoosingReplaced = isOn;
    _replaceSmileyDummy->SetActive(isOn);
    for (const auto& hidden : _hideWhenReplaceDummies) hidden->SetActive(!isOn);
}

}
