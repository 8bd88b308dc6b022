/*
 * Lets a player log in whose village refers to balance entries that no longer exist, then visits
 * the screens and boards and expects no errors. The fixture fills the village under the full
 * balance and packs it into FullVillage. LogInAgain then tears down the screens and the session,
 * loads the reduced balance and starts a session from the packed village. The balance is shared by
 * the whole process, so the destructor loads the full one again.
 */
#include "base/File.h"
#include "base/Json.h"
#include "game/balance/GameSettingsLoader.h"
#include "screens/AllPages.h"
#include "village/cards/CardsHelper.h"
#include "village/items/InventoryJunk.h"
#include "village/session/VillageSessionDesc.h"
#include "village/trade/PersonalOffersController.h"

namespace {

using base::Json;
using ZR_Core::Managers::BalanceManager;

/// A list of the balance from which designers remove some entries: the one with the index First, and every Step-th one
/// after it.
struct RemovedEntries {
    // The name without its extension, as it is compared with the stem of the path.
    const char* File;
    size_t First, Step;
    std::vector<std::string> List = {}; // its path in the file's only record
};
// With {5, 4}, the entries 5, 9, 13 and so on are removed. A step of 100 removes a single entry
// from a list that ends before the second one: {2, 100} takes entry 2, and the next would be 102.
const RemovedEntries AllRemovedEntries[] = {
    {"recipes", 0, 10},
    {"cards", 5, 4},
    {"personal_offers", 0, 2},
    {"character_episodes", 0, 2},
    {"characters", 2, 100},
    {"drakkar_heads", 0, 2},
    {"raids", 1, 100},
    {"tasks", 0, 9},
    {"glyphs_balance_desc", 0, 2, {"GlyphsActivityBalanceDesc", "Active", "Glyphs"}},
    {"glyphs_balance_desc", 0, 2, {"GlyphsActivityBalanceDesc", "Passive", "Glyphs"}},
    {"smileys", 0, 2, {"BuyableSmileys"}},
    {"challenges", 0, 2, {"ChallengeDescs"}},
    {"vip_rings", 1, 2},
    {"trial_characters_shares", 0, 2},
    {"building_upgrades", 8, 9},
};

/// Reads the game's balance without the removed entries. GONE in the environment limits the changes to one file.
struct ReducedBalance final : ZR_Core::GameSettingsLoader {
    std::string ReadText(const std::filesystem::path& file) const override {
        std::string text = GameSettingsLoader::ReadText(file);
        const char* only = std::getenv("GONE");
        // Each matching row works on the text that the previous one left, so both rows of
        // glyphs_balance_desc take effect. Without a List, the file itself is the list. Otherwise,
        // its only record is changed and wrapped in an array again, which keeps the file's form.
        for (const RemovedEntries& removed : AllRemovedEntries)
            if (file.stem() == removed.File && (!only || file.stem() == only))
                text = (removed.List.empty() ? RemoveEntries(Json::Parse(text), removed)
                                             : Json(Json::Array{RemoveFromRecord(Json::Parse(text)[0], removed, 0)}))
                           .ToString();
        return text;
    }

private:
    static Json RemoveEntries(const Json& list, const RemovedEntries& removed) {
        Json::Array remaining;
        // The first comparison also protects the unsigned subtraction. With First = 5 and Step =
        // 4, entry 1 would give 1 - 5, which wraps round to a multiple of 4, and the entry would
        // be removed by mistake.
        for (size_t i = 0; i < list.Items().size(); ++i)
            if (i < removed.First || (i - removed.First) % removed.Step != 0) remaining.push_back(list[i]);
        return remaining;
    }
    // Goes down one name of the path per call and puts the reduced child back into its own copy of
    // the record. For a path of three names, depth 3 is the list itself.
    static Json RemoveFromRecord(Json record, const RemovedEntries& removed, size_t depth) {
        if (depth == removed.List.size()) return RemoveEntries(record, removed);
        const std::string& name = removed.List[depth];
        record.Set(name, RemoveFromRecord(record[name], removed, depth + 1));
        return record;
    }
};

/// A player who owns something of every kind.
struct LostEntriesTest : AllPages {
    LostEntriesTest() {
        MakeVeteran();
        auto& village = Village();
        village.OpenedComicEpisodes = Balance().CharacterEpisodes.Keys();
        // One episode is still for sale.
        village.OpenedComicEpisodes.RemoveAt(size_t(village.OpenedComicEpisodesCount() - 1));
        auto& offers = *village.PersonalOffersController;
        // Offers that the player already has are left as they are; the others get two days, so
        // that they are still open during the test.
        for (const auto& [type, offer] : Balance().PersonalOffers)
            if (!offers.TryGetPersonalOffer(type))
                offers.RegisterOffer(type, Environment->Clock.UtcNow().AddDays(2), "");
        for (const auto& [activity, types] : Balance().GlyphTypes)
            for (const CharacterEffectType type : types) village.InventoryJunk->AddGlyphs(type, 3);
        // The cards below go straight into the packed village, not into the running one, so they
        // must be added after Pack. Adding the card's ID to 80'000 gives each card an ID of its
        // own.
        PlayerSession().Pack(FullVillage);
        for (const auto& card : Balance().CardsSettings)
            FullVillage.PlayerCards.PlayerCards.Add(
                CardsHelper::CreateCard(80'000 + card->ID, card->ID, card->Qualities.begin()->Key));
    }
    ~LostEntriesTest() override { Load(ZR_Core::GameSettingsLoader()); }

    static void Load(const ZR_Core::IGameSettingsLoader& loader) {
        BalanceManager::Instance().Load(loader, "content/balance");
    }
    /// Logs in again after an update.
    void LogInAgain() {
        // The screens go first, while their session still exists, and one frame runs before it
        // ends. The new balance is loaded between the two sessions, so the new controllers are
        // built with the reduced one.
        UIManager::VillageOverlayUpperContainer.Free();
        UIManager::VillageHeader.Free();
        UIManager::SubpanelsContainer.Free();
        UIManager::UIVillageFrontend.Free();
        RunWithHost(1);
        Session->DeInit();
        Load(ReducedBalance());
        Session->CancellationTokenSource = {};
        Session->Init(*Host, FullVillage.AccountInfo.ID);
        const auto answer = BX::Network::CmdDesc::Get<ZR_MultiplayerCore::CmdGetVillageAnswerDesc>();
        // Only the part of the answer that it inherits from VillageSessionDesc is assigned. This
        // is how the new session receives entries that the balance no longer has.
        static_cast<VillageSessionDesc&>(*answer) = FullVillage;
        Session->InitControllers(*answer);
        Session->InitFriends(FullVillage);
        Session->InitCommunicationController(FullVillage);
        Session->PostInitControllers();
        UIManager::UIVillageFrontend.Create(UIManager::Instance().UICamera());
        UIManager::SubpanelsContainer.Create(UIManager::Instance().UICamera());
        WaitForScreens();
    }
    VillageSessionDesc FullVillage;
};

TEST_F(LostEntriesTest, DoNotBreakAnyScreen) {
    LogInAgain();
    const auto expectNoErrors = [this] {
        if (CurrentPage.starts_with("BattleQueuePanel")) Errors.clear(); // this panel reports that there is no battle
        EXPECT_THAT(Errors.PopAll(), testing::IsEmpty());
    };
    VisitScreens(expectNoErrors);
    VisitBoards(expectNoErrors);
}

}
