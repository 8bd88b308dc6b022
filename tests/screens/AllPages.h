/*
 * Drives the game's interface through its pages and calls a check on each of them. A Visit
 * function brings up a page, runs frames until it has settled, and hands its name to VisitPage,
 * which stores the name and runs the check. Pages that need several steps are described by two
 * tables of routes, whose functions press buttons and change the session's data. RunWithHost is
 * the part that advances the app and also answers requests to the host, so waits that depend on an
 * answer must go through it. The social routes build on each other and have to run in the order of
 * their table.
 */
#pragma once

#include "app/assets/AssetProvider.h"
#include "app/profile/Profile.h"
#include "base/File.h"
#include "game/data/kinds/EffectTypes.h"
#include "game/data/kinds/PlayerLooks.h"
#include "screens/BoardArguments.h"
#include "screens/LayoutFaultFinder.h"
#include "screens/SocialVillageTest.h"
#include "screens/account/AuthorizationAnimatedScreen.h"
#include "screens/clans/ClanRows.h"
#include "screens/options/ChoicesSubpanel.h"
#include "screens/options/HelpPages.h"
#include "screens/options/OptionsPanel.h"
#include "screens/profile/ChangeAvatarSubpanel.h"
#include "screens/shrine/ShrinePanel.h"
#include "tutorial/comics/ComicsContainer.h"
#include "tutorial/comics/StoryServer.h"
#include "tutorial/steps/BubbleComponents.h"
#include "tutorial/steps/TutorialScreenPlayer.h"
#include "ui/screens/PanelType.h"
#include "village/items/InventoryJunk.h"
#include "village/session/RaidController.h"

/// Opens everything that can be seen outside of battles, one page after another: screens, their tabs, pages that take
/// several steps, and boards. The Visit functions call `checkPage` on each page. If the environment variable SCREEN is
/// set, only the screen with this name is opened.
struct AllPages : SocialVillageTest {
    static constexpr const char* Mail = "ragnhild.thorvaldsdottir@hrafnstadir.example.org";

    // Puts the address into the profile before a Visit function can open a screen. The route
    // "with_mail" sets the same address in the account of the session.
    AllPages() { Profile::Instance().AuthenticationSettings.PlayerEmail = Mail; }

    std::string CurrentPage;                            ///< the current page, such as "OptionsPanel_3"
    std::set<std::string, std::less<>> IncludedScreens; ///< if not empty, only these screens are opened

    // Visits a screen in three passes: as it opens, then with its tabs pressed one by one, then
    // through its routes. For the options, this gives names such as "OptionsPanel",
    // "OptionsPanel_3" and "OptionsPanel_own_graphics".
    void VisitScreens(const std::function<void()>& checkPage) {
        for (const std::string& path : AllScreens()) {
            // Without a slash, rfind returns npos, and adding 1 wraps to 0, so the whole path
            // becomes the name.
            const std::string name = path.substr(path.rfind('/') + 1);
            // The intro and the empty frame for halves have no content of their own.
            if (!IsWanted(name) || name == "VillageIntroPanel" || name == "VillageSubpanels") continue;
            engine::Handle<Panel> screen = Open(path);
            ShowLoginPicture(path.find("/AuthorizationContainer/") != path.npos);
            // The pop-ups belong to the village header and stay visible on the main village screen
            // alone.
            HidePopups(name != "MainVillagePanel");
            RunWithHost(30);
            EXPECT_TRUE(LayoutFaultFinder().IsShowing(screen->GetObject())) << name << " shows nothing";
            VisitPage(name, checkPage);
            // The tabs are searched again in each round, because pressing one can close or rebuild
            // the screen, and older handles would then be of no use. A tab that is missing or
            // disabled is skipped but keeps its number: if the second of three is disabled, the
            // pages end in "_1" and "_3".
            for (size_t tab = 0;; ++tab) {
                if (!screen || !IsVisible(screen->State())) screen = Open(path); // a button has closed the screen
                const auto tabs = FindTabs(*screen);
                if (tab >= tabs.size()) break;
                if (!tabs[tab] || !tabs[tab]->IsActiveAndEnabled()) continue;
                Press(*tabs[tab]);
                if (Boards().CurrentMessage()) Hide(); // the screen asks a question first
                VisitPage(name + "_" + std::to_string(tab + 1), checkPage);
            }
            // A route expects the screen itself, not the tab or the earlier route that was visited
            // last, so the screen is opened again before each one.
            for (const PageRoute& route : GetPageRoutes()) {
                if (name != route.Screen) continue;
                Open(path);
                route.OpenPage(*this);
                RunWithHost(30);
                VisitPage(name + "_" + route.Name, checkPage);
            }
        }
    }
    /// Opens the screens that show other players, or that wait for an answer of the clan service.
    void VisitSocialScreens(const std::function<void()>& checkPage) {
        // The filter uses the screen's name, not the name of the page, so the routes of one screen
        // are either all visited or all left out.
        for (const PageRoute& route : GetSocialRoutes()) {
            if (!IsWanted(route.Screen)) continue;
            Open(std::string("templates/scripts/ui/panels/SubpanelsContainer/") + route.Screen);
            HidePopups(true);
            route.OpenPage(*this);
            RunWithHost(30);
            VisitPage(std::string(route.Screen) + "_" + route.Name, checkPage);
            // Comes after the check, because the page "waiting" has to be seen while its answer is
            // still held back. The next route then starts without an open request.
            AnswerPendingRequests();
        }
    }
    void VisitBoards(const std::function<void()>& checkPage) {
        for (const auto& board : ZR_Client::UI::BoardType::All()) {
            const std::string name = base::EnumText(board.Type);
            if (!IsWanted(name) || !BoardArguments::IsTemplateAvailable(board)) continue;
            Boards().ShowMessage(board.Type, {.Args = BoardArguments::GetArguments(board, PlayerSession())});
            WaitForBoard();
            // This expectation doesn't end the function. A board that fails to open is reported
            // with its name, and the loop goes on with the others.
            EXPECT_TRUE(Boards().CurrentMessage()) << name << " didn't open";
            VisitPage(name, checkPage);
            while (Boards().CurrentMessage()) Hide();
        }
    }

    /// Opens each page of the comics, with all of its frames.
    void VisitStories(const std::function<void()>& checkPage) {
        // Lives until the function returns, and therefore through the loading of all episodes.
        const StoryServer storyServer;
        UIManager::VillageHeader.Free();
        // Opens an episode and returns its panel. The panel may be taken only after the wait, when
        // nothing is loading any more. The cast to a reference throws if the container shows
        // another kind of panel.
        const auto open = [this](int32_t episode) -> ComicsPanel& {
            UIManager::Instance().ShowComicsContainer();
            ComicsContainer::Current()->ShowComicsEpisode(episode, /*showAllComics*/ false);
            StepUntil([] { return IsInputFree() && !ComicsContainer::Current()->IsNextPanelLoading(); });
            return dynamic_cast<ComicsPanel&>(*ComicsContainer::Current()->CurrentPanel());
        };
        for (const auto& [id, episode] : ZR_Core::Managers::BalanceManager::Instance().CharacterEpisodes) {
            const std::string name = "Story_" + std::to_string(id);
            if (!IsWanted(name)) continue;
            ComicsPanel& story = open(id);
            story.ControlWidget()->SetPauseMode();
            // Pages are counted from 1 and the container's index from 0, so page 3 waits for index
            // 2. The first page is already there after opening and needs no click. The wait makes
            // sure that the next click isn't lost while the page is still turning.
            for (int32_t page = 1; page <= story.ScreenContainer()->FrameContainers().Count(); ++page) {
                if (page > 1) story.ControlWidget()->OnNextScreenClick();
                StepUntil([&] { return IsInputFree() && story.ScreenContainer()->CurrentIndex() == page - 1; });
                story.ScreenContainer()->ForceShowCurrent();
                VisitPage(name + "_" + std::to_string(page), checkPage);
            }
            // Closes the container before the next episode, since open shows a container of its
            // own each time.
            ComicsContainer::Close();
        }
    }

    /// Shows each text of the tutorial lessons.
    void VisitLessons(const std::function<void()>& checkPage) {
        // Creates an object from a tutorial template. Without a parent, it stands on its own, and
        // the function has to destroy it at the end.
        const auto make = [](const std::string& name, const engine::Handle<engine::SceneObject>& parent = {}) {
            return engine::Handle(engine::Instantiate(
                *engine::Resources::Load<engine::SceneObject>("templates/ui/tutorial/" + name), {.Parent = parent}));
        };
        TutorialScreenPlayer::ComicsCamera().SetOn(true);
        const auto canvas = make("canvas"), boxWithButton = make("word");
        // The values are indexes into the array below, so both must keep the same order.
        enum BubbleType { InBattle, InVillage, WithButton };
        const std::array bubbles{make("bubble", canvas), make("banner", canvas), boxWithButton->Find("bubble")};
        const std::string texts = base::ReadTextFile("content/resources/config/languages/english/tutorial.xml");
        // The raw string needs its own delimiter, the underscore, because the pattern contains a
        // closing bracket followed by a quotation mark, which would end a plain raw string too
        // early. The group leaves out the quotation marks around the ID.
        static const std::regex TextId(R"_("(tutorial_\d[^"]*)")_"), HasButton("_(welcome|done)$");
        // The iterator refers to the text and to the expression without copying them. Both must
        // exist until the loop ends.
        for (std::sregex_iterator i(texts.begin(), texts.end(), TextId), end; i != end; ++i) {
            const std::string id = (*i)[1];
            if (!IsWanted(id)) continue;
            // Lesson 19_1 is the first battle.
            const BubbleType type = id.starts_with("tutorial_19_1")    ? InBattle
                                    : std::regex_search(id, HasButton) ? WithButton
                                                                       : InVillage;
            // Leaves just the chosen bubble active, as the one from the previous text would
            // otherwise still be on the page.
            for (const auto& bubble : bubbles) bubble->SetActive(bubble == bubbles[type]);
            const auto text = bubbles[type]->GetInChildren<TextForDevice>();
            text->SetTexts(id, /*touch*/ "", /*gamepad*/ "");
            if (type != InBattle) text->ShowTooEarlyNote(); // the text must also fit with this note
            VisitPage(id, checkPage);
        }
        // Two calls are enough: the first two bubbles are children of the canvas, and the third
        // belongs to the box with the button.
        for (const auto& object : {canvas, boxWithButton}) engine::DestroyNow(object);
        TutorialScreenPlayer::ComicsCamera().SetOn(false);
    }

    /// Runs this many frames. The host answers all requests that it has an answer to.
    void RunWithHost(int frames) {
        while (frames-- > 0) {
            if (Screen) Screen->Tick();
            if (m_loginPicture) m_loginPicture->Tick();
            App->Step(0.02);
            for (const std::string& message : Host->PopMessages()) AnswerRequest(message);
        }
    }

protected:
    /// Hides or shows the pop-ups, which would cover parts of the screens.
    static void HidePopups(bool areHidden) {
        // The header may be missing, for example after VisitStories has freed it. There are no
        // pop-ups to hide then.
        if (const auto header = UIManager::VillageHeader.Instance())
            header->CurrentPanel()->GetObject().Find("canvas/popups")->SetActive(!areHidden);
    }

private:
    /// A page that takes more steps than opening a tab.
    struct PageRoute {
        const char* Screen;
        const char* Name;
        void (*OpenPage)(AllPages&);
    };
    static std::span<const PageRoute> GetPageRoutes();
    static std::span<const PageRoute> GetSocialRoutes();

    // A name has to pass both filters. It can also be the name of a board, a story such as
    // "Story_3", or the ID of a lesson text. If SCREEN is set but empty, it matches no page. The
    // set's transparent comparison allows the search without making a string of the name.
    bool IsWanted(std::string_view screen) const {
        const char* only = std::getenv("SCREEN");
        return (!only || screen == only) && (IncludedScreens.empty() || IncludedScreens.contains(screen));
    }
    // The name is stored before the check runs, so that the check can use it, and the trace adds
    // it to failures reported inside the check.
    void VisitPage(const std::string& page, const std::function<void()>& checkPage) {
        CurrentPage = page;
        SCOPED_TRACE(page);
        checkPage();
    }
    /// Shows or hides the background of the login screens.
    void ShowLoginPicture(bool isShown) {
        // Nothing changes if the picture is already in the wanted state, so login screens that
        // follow each other share one picture.
        if (isShown == bool(m_loginPicture)) return;
        if (isShown) {
            m_loginPicture = BX::Core::Engine::AssetProvider::Instance().LoadSceneObject<LoginPicture>(
                "templates/authorization_screen/authorization_screen");
            m_loginPicture->Init(*UIManager::Instance().UICamera());
        } else {
            m_loginPicture->DeInit();
            // The member is emptied before the object is destroyed, so RunWithHost can't tick a
            // picture that no longer exists. DeInit has to come first, while the picture is still
            // complete.
            engine::DestroyNow(std::exchange(m_loginPicture, nullptr)->GetObject());
        }
    }
    void Press(Control& button) {
        button.Down();
        button.ClickAndRelease();
        // The frames give the click time to take effect. Without them, input could still be free
        // from before the click, and the wait below would end at once.
        RunWithHost(15);
        // The condition runs a frame itself, because a press may send a request that RunWithHost
        // has to answer before input becomes free again.
        StepUntil([this] { return RunWithHost(1), IsInputFree(); });
        WaitForBoard();
    }
    void Press(const engine::SceneObject& button) { Press(*button.Get<Control>()); }
    /// Returns the tabs of a screen. In the options, these are the entries of a list.
    static std::vector<engine::Handle<Control>> FindTabs(const Panel& screen) {
        std::vector<engine::Handle<Control>> tabs;
        for (const auto& group : screen.GetObject().GetAllInChildren<UIToggleGroupBehaviour>())
            for (const auto& tab : group->Toggles()) tabs.push_back(tab->Control());
        for (const auto& tab : screen.GetObject().GetAllInChildren<OptionsScrollItem>()) tabs.push_back(tab->Control());
        return tabs;
    }
    // Presses the first entry of this type and leaves the loop. If the list has no such entry,
    // nothing is pressed.
    void OpenOption(OptionsSubpanelType type) {
        for (const auto& tab : Subpanels().CurrentPanel()->GetObject().GetAllInChildren<OptionsScrollItem>())
            if (tab->OptionsType() == type) return Press(*tab->Control());
    }
    /// Selects an item in the shrine. If `isBegun`, the player has already started to enchant it, and can choose a
    /// glyph.
    void ChooseItemForGlyph(bool isBegun) {
        const auto& shrine = Frontend().CurrentPanel()->GetObject();
        Press(*shrine.Find("window/left/content/ready/tabs/passive"));
        Press(*shrine.Find("window/right/content/ready/tabs/enchant"));
        const auto row = shrine.GetInChildren<ZR_Client::UI::Village::ShrineEnchantEquipmentScrollItem>();
        if (!row) return; // there is no item
        // A reference to the row's own data. The changes below must be made before the row is
        // pressed, because the press opens the page that shows them.
        auto& choice = *row->Data()->EnchantInfo;
        // The two shrine routes may meet the same item, so what is left of an earlier choice is
        // removed first.
        choice.Clear();
        if (isBegun) choice.SlotIndex = 0;
        // Fills the slots up to MaxSlots. The condition includes isBegun, so an item that isn't
        // begun keeps its empty list.
        for (int i = 0; isBegun && i < choice.MaxSlots; ++i)
            choice.Slots.Add(base::Make<ZR_Core::GlyphSlot>(CharacterEffectType::BoostAbility02, 5));
        Village().InventoryJunk->AddGlyphs(CharacterEffectType::BoostAbility02, 20);
        Press(*row->Control());
    }
    /// Shows the dice of a hero who has reached a new level.
    void ShowThrownDice() {
        Arsenal& arsenal = Village().Arsenal();
        // Takes the first hero of the arsenal, so there must be at least one.
        const auto hero = arsenal.DrakkarCharacters().begin()->Value;
        hero->CanIncreaseParamsCount = 2; // new levels
        hero->CurThrowDicesAttemptsCount = 3;
        // The four setters have the same signature, so the loop can call them through member
        // pointers. Every die shows 4. The values are set before the hero is shown, so that the
        // page finds them.
        for (const auto set : {&Arsenal::SetHealthDiceValue, &Arsenal::SetDamageDiceValue,
                               &Arsenal::SetAbility1DiceValue, &Arsenal::SetAbility2DiceValue})
            (arsenal.*set)(hero->DBID, 4);
        GetHalves().ShowCharacter(*hero, PanelSide::Right);
        WaitForScreens();
    }
    /// Shows a hero who already has several levels, so that the page shows how lucky the player was with the dice.
    void ShowHeroLuck() {
        const auto hero = Village().Arsenal().DrakkarCharacters().begin()->Value;
        hero->CanIncreaseParamsCount = 2;
        hero->CurThrowDicesAttemptsCount = 3;
        // The first level-up has nothing but sixes, the second 6, 4, 1 and 6, so the page has a
        // lucky and a mixed result to show.
        Village().Arsenal().SyncCharacterLevelUps({{hero->DBID, 2, 6, 6, 6, 6}, {hero->DBID, 3, 6, 4, 1, 6}});
        GetHalves().ShowCharacter(*hero, PanelSide::Right);
        WaitForScreens();
    }
    // Waits until the halves are open, and then runs frames with the host, so that requests sent
    // by the new halves are answered before the check.
    void ShowHalves(const std::function<void()>& show) {
        show();
        WaitForScreens();
        RunWithHost(15);
    }
    void ShowPasswordPage(ChangePasswordState state) {
        GetHalves().ShowChangePassword(state);
        WaitForScreens();
    }

    /// Shows a raid with five rewards, as in the best leagues.
    void ShowRaid() {
        ZR_Core::RaidProgressDesc raid{.DescID = 1};
        for (int32_t i = 0; i < 3; ++i) raid.RaidCharacters.Add({.Metascore = 90});
        // The five rewards are the silver, two kinds of material, the runes and the valor.
        raid.Reward = {.Silver = 1140,
                       .Materials = {{MaterialType::Wood, MaterialQuality::Trash, 12},
                                     {MaterialType::Metal, MaterialQuality::Ordinary, 12}},
                       .Runes = {{RuneType::Ordinary, 3}},
                       .Valor = 240};
        // The progress must be set before the raid tab is pressed, since the tab shows what the
        // controller holds at that time.
        Session->RaidController->SetProgress({.RaidProgressDescs = {raid}});
        PressPath("choice/tabs/raid");
    }
    // The path is relative to the panel that is open now. After a change of panel, the same path
    // can lead elsewhere.
    void PressPath(const char* path) { Press(*Subpanels().CurrentPanel()->GetObject().Find(path)); }
    /// Releases the answer of the clan service that a page has been waiting for. Also removes the player's friends,
    /// because the chat would request their data whenever it opens.
    void AnswerPendingRequests() {
        Clans.ReleaseAnswer();
        // Follows the release, because the routes "waiting" and "refused" call this with arguments
        // of their own, which mustn't affect the next route.
        Clans.RecordRequests();
        // A route that needs friends has to add them itself, right before it opens the chat, as
        // "friends" does.
        Session->Friends.FriendIds.Clear();
        Session->Invites.Invites.Clear();
    }
    /// Opens a screen again, as the player sees it when they come back.
    void Reopen(PanelType screen) {
        HideAll();
        Subpanels().ShowPanel(screen);
        StepUntil([] { return !Subpanels().IsNextPanelLoading(); });
        RunWithHost(60);
    }
    void ReopenChats(ChatChannelType channel) {
        Reopen(PanelType::CommunicationsPanel);
        // The chat has to be ready before a channel can be selected, and the channel may then ask
        // the host for its content. That is why there is a wait on either side of the call, and
        // why both run frames with the host.
        StepUntil([this] { return RunWithHost(1), IsInputFree(); });
        dynamic_cast<ICommunicationsPanel&>(*Subpanels().CurrentPanel()).OpenChatSubpanel(channel);
        StepUntil([this] { return RunWithHost(1), IsInputFree(); });
    }
    /// Searches for a clan.
    void FindClan() {
        PressPath("window/tabs/search");
        PressPath("window/search/line/search");
        StepUntil([] { return bool(Subpanels().CurrentPanel()->GetObject().GetInChildren<ClanScrollItem>()); });
    }

    using LoginPicture = ZR_Client::UI::Authorization::AuthorizationAnimatedScreen;
    // Empty while no login screen is shown. ShowLoginPicture reads the current state from it, and
    // RunWithHost ticks it as long as it is set.
    engine::Handle<LoginPicture> m_loginPicture;
};

// The lambdas stand inside a member function and may therefore use the private helpers of the
// test. The table is static, so the returned span stays valid.
inline std::span<const AllPages::PageRoute> AllPages::GetPageRoutes() {
    static constexpr PageRoute All[] = {
        {"OptionsPanel", "own_graphics",
         [](AllPages& test) {
             test.OpenOption(OptionsSubpanelType::Graphics);
             // The custom preset is the fourth choice. It has to be chosen before its button for
             // more settings is pressed.
             const auto customPreset = test.Subpanels().CurrentPanel()->GetObject().GetAllInChildren<ChoiceItem>()[3];
             test.Press(*customPreset->GetObject().Find("choose"));
             test.Press(*customPreset->GetObject().Find("more"));
         }},
        {"OptionsPanel", "answers",
         [](AllPages& test) {
             auto& options = dynamic_cast<OptionsPanel&>(*test.Subpanels().CurrentPanel());
             // The questions are still inactive at this point, and a normal search would pass over
             // them.
             auto& questions = *options.GetObject().GetInChildren<FAQSubpanel>(engine::Inactive::Included);
             options.ShowSubPanel(*options.GetObject().Find("page"), questions);
             test.WaitForScreens();
             test.Press(*questions.GetObject().GetAllInChildren<TopicItem>()[0]->Control());
         }},
        // Both halves side by side with their tabs, as players see them.
        {"KnorrSupplies", "both",
         [](AllPages& test) { test.ShowHalves([&] { test.GetHalves().ShowStartKnorr(KnorrPanelState::Materials); }); }},
        {"ProfilePlayer", "both",
         [](AllPages& test) {
             test.ShowHalves([&] { test.GetHalves().ShowProfileFull(/*showWithNameArrow*/ false); });
         }},
        {"DrakkarCharacters", "both",
         [](AllPages& test) { test.ShowHalves([&] { test.GetHalves().ShowStartArsenal(); }); }},
        {"SmithEquipment", "both",
         [](AllPages& test) { test.ShowHalves([&] { test.GetHalves().ShowStartArsenalForEquip(); }); }},
        {"ArsenalCharacter", "hire",
         [](AllPages& test) {
             test.GetHalves().ShowStoreCharacter(StoreCharacterInfoUtils::CreateDefault(CharacterType::Brynhildr));
             test.WaitForScreens();
         }},
        {"ArsenalCharacter", "bundle",
         [](AllPages& test) {
             test.GetHalves().ShowComicsBundleInfo(ComicsBundleType::AllCharacters);
             test.WaitForScreens();
         }},
        {"ArsenalCharacter", "luck", [](AllPages& test) { test.ShowHeroLuck(); }},
        {"ArsenalCharacter", "thrown", [](AllPages& test) { test.ShowThrownDice(); }},
        {"BattleSettingsPanel", "raid", [](AllPages& test) { test.ShowRaid(); }},
        {"CharactersPanel", "owned",
         [](AllPages& test) {
             // The hero is hired before being selected, so that the page shows an owned one.
             test.AddHiredHero(CharacterViewType::Brynhildr);
             dynamic_cast<ICharactersPanel&>(*test.Subpanels().CurrentPanel())
                 .SelectCharacter(CharacterType::Brynhildr);
         }},
        {"ShrinePanel", "item", [](AllPages& test) { test.ChooseItemForGlyph(/*isBegun*/ false); }},
        {"ShrinePanel", "choice", [](AllPages& test) { test.ChooseItemForGlyph(/*isBegun*/ true); }},
        {"ProfileCollection", "emotes",
         [](AllPages& test) { test.RunWithHost(5), test.RunPendingWork(); }}, // the pictures of emotes load slowly
        {"KnorrAmmunition", "arms",
         [](AllPages& test) { test.RunWithHost(5), test.WaitForScreens(); }}, // the host is asked first
        {"ProfileAccount", "with_mail",
         [](AllPages& test) {
             // The address is changed first, and the screen is then closed and opened again, so
             // that it is built with the new address.
             test.Session->AccountDesc.Mail = Mail;
             test.HideAll();
             test.Open("templates/scripts/ui/panels/VillageSubpanels/ProfileAccount");
         }},
        {"ProfilePlayerStatistics", "own",
         [](AllPages& test) {
             test.HideAll();
             test.GetHalves().ShowPlayerStatistics(ClosedPanelType::None);
             test.WaitForScreens();
         }},
        {"ProfileChangePassword", "change",
         [](AllPages& test) { test.ShowPasswordPage(ChangePasswordState::ChangePassword); }},
        {"ProfileChangePassword", "forgotten",
         [](AllPages& test) { test.ShowPasswordPage(ChangePasswordState::ResetPassword); }},
        {"KnorrPackagesSubpanel", "opened",
         [](AllPages& test) {
             test.Press(*test.Subpanels().CurrentPanel()->GetObject().Find("window/opening/open"));
             test.Environment->Clock.Advance(base::TimeSpan::FromSeconds(1)); // the cards move to their places
         }},
        {"ProfileChangeAvatar", "chosen",
         [](AllPages& test) {
             auto& faces = *test.GetHalves().GetObject().GetInChildren<ZR_Client::UI::Village::ChangeAvatarSubpanel>();
             faces.OnAvatarClick(*faces.GetAvatarItemByType(AvatarType::Default7));
         }},
    };
    return All;
}

// The table's order matters: a route can use what earlier ones left in the session. "treasury" and
// "edit", for instance, need the clan that "members" has set up.
inline std::span<const AllPages::PageRoute> AllPages::GetSocialRoutes() {
    static constexpr PageRoute All[] = {
        {"ClanInfoPanel", "found", [](AllPages& test) { test.FindClan(); }},
        {"ClanInfoPanel", "filters",
         [](AllPages& test) { test.FindClan(), test.PressPath("window/search/line/filters"); }},
        {"ClanInfoPanel", "other",
         [](AllPages& test) {
             test.FindClan();
             // The row found by the search is pressed first, and then the button inside the same
             // row that leads to the details.
             const auto& clan =
                 test.Subpanels().CurrentPanel()->GetObject().GetInChildren<ClanScrollItem>()->GetObject();
             test.Press(clan);
             test.Press(*clan.Find("more"));
         }},
        {"ClanInfoPanel", "waiting",
         [](AllPages& test) {
             // The panel is opened again after this call, so that its first request is the one
             // held back. The check sees the page in this state, and AnswerPendingRequests
             // releases the answer afterwards.
             test.Clans.RecordRequests(0); // the first request isn't answered yet
             test.Reopen(PanelType::ClanInfoPanel);
         }},
        {"ClanInfoPanel", "refused",
         [](AllPages& test) {
             test.Clans.RecordRequests(0, base::HttpResponse{.Code = 403});
             test.Reopen(PanelType::ClanInfoPanel);
             // The refusal, HTTP status 403, brings up a message. It is awaited and then tapped,
             // so the check sees the panel as it is after the player has responded.
             test.StepUntil([&] { return bool(Boards().CurrentMessage()); });
             test.WaitForBoard();
             test.Tap(0);
             test.WaitForBoard();
         }},
        {"CommunicationsPanel", "invitations",
         [](AllPages& test) {
             test.ReopenChats(ChatChannelType::Region);
             test.PressPath("tabs/mail");
             test.PressPath("pages/mail/tabs/clans");
         }},
        // From here on, the player leads a clan.
        {"ClanInfoPanel", "members",
         [](AllPages& test) {
             // The clan must exist before the panel opens, because a panel opened earlier would
             // still show the page of a player without one.
             test.LeadClan();
             test.Reopen(PanelType::ClanInfoPanel);
             test.PressPath("window/tabs/clan");
         }},
        {"ClanInfoPanel", "treasury", [](AllPages& test) { test.PressPath("window/tabs/treasury"); }},
        {"ClanInfoPanel", "edit", [](AllPages& test) { test.PressPath("window/own_interaction/edit"); }},
        {"CommunicationsPanel", "talk",
         [](AllPages& test) {
             test.AddChatMessages();
             test.ReopenChats(ChatChannelType::Region);
         }},
        {"CommunicationsPanel", "battles",
         [](AllPages& test) {
             // The battles are added before the chat is opened again, so that the list is built
             // with them.
             test.AddBattleHistory();
             test.ReopenChats(ChatChannelType::Region);
             test.PressPath("tabs/mail");
             test.PressPath("pages/mail/tabs/battles");
         }},
        {"CommunicationsPanel", "friends",
         [](AllPages& test) {
             test.AddFriends();
             test.ReopenChats(ChatChannelType::FriendList);
             test.RunWithHost(30); // one friend appears in each frame
         }},
        // This must be the last page. Afterwards, the chat opens with this list, which needs an answer from the host.
        // Open would wait for it in vain, because only RunWithHost answers.
        {"CommunicationsPanel", "ignored", [](AllPages& test) { test.ReopenChats(ChatChannelType::BlackList); }},
    };
    return All;
}
