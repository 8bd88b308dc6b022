#include "app/texts/StringUtils.h"
#include "app/texts/TextProvider.h"
#include "base/Text.h"
#include "screens/FilledVillageTest.h"
#include "screens/arsenal/ArsenalCharacterScrollItem.h"
#include "screens/arsenal/ArsenalCharacterSubpanel.h"
#include "screens/hall/CharactersPanel.h"
#include "screens/hall/GreatHallCharacterSubpanel.h"
#include "screens/hall/HeroOffers.h"
#include "screens/shared/prices/StoreCharacterInfoUtils.h"
#include "ui/screens/PanelType.h"
#include "village/heroes/GreatHall.h"
#include "village/session/GameTime.h"
#include "village/trade/PersonalOffersController.h"

namespace {

using testing::AllOf;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

struct HallScreensTest : FilledVillageTest {
    using Hero = base::Ref<ZR_Core::CharacterDesc>;

    /// Returns all readable texts in their order on the screen.
    static std::vector<std::string> ReadTexts(const engine::SceneObject& screen) {
        std::vector<std::string> texts;
        for (const auto& text : screen.GetAllInChildren<ZRText>()) texts.push_back(text->Text());
        return texts;
    }
    Hero FirstHero() const { return Village().Arsenal().DrakkarCharacters().begin()->Value; }
};

// ---- Heroes for hire

struct CarouselTest : HallScreensTest {
    CarouselTest() { Open("templates/scripts/ui/panels/SubpanelsContainer/CharactersPanel"); }
    static CharactersPanel& GetCarousel() { return dynamic_cast<CharactersPanel&>(*Subpanels().CurrentPanel()); }
    static std::string GetSelectedName() {
        return GetCarousel().GetObject().Find("window/about/title/text")->Get<ZRText>()->Text();
    }
    static bool CanHire() { return GetCarousel().GetObject().Find("window/about/hire")->IsActive(); }
    void SelectType(CharacterType type) {
        GetCarousel().SelectCharacter(type);
        RunFrames(60);
    }
    /// Hires the selected hero, and returns the messages to the host.
    auto Hire() {
        Host->PopMessages();
        Tap(GetCarousel(), "window/about/hire");
        WaitForBoard();
        EXPECT_EQ(GetShownType(), UIMessageBoardType::ConfirmHireCharacter);
        BoardTest::Tap(0);
        WaitForBoard();
        return Host->PopMessages();
    }
};

TEST_F(CarouselTest, ShowsAllAvailableHeroesInOrder) {
    std::vector<CharacterType> types;
    for (const auto& item : GetCarousel().GetObject().GetAllInChildren<CharacterItem>())
        types.push_back(item->CharacterType());
    std::vector<CharacterType> expected;
    for (const CharacterType type : base::EnumValues<CharacterType>())
        if (!Session->IsCharacterDisabled(type)) expected.push_back(type);
    EXPECT_EQ(types, expected);
    EXPECT_EQ(GetSelectedName(), TextProvider::GetCharacterName(expected[2]))
        << "the selected hero has others on both sides";
}

TEST_F(CarouselTest, AHeroCanBeHiredButAPremiumHeroOnlyOnce) {
    GetCarousel().SetOnDrakkarValue(false);
    SelectType(CharacterType::Berserk);
    EXPECT_EQ(GetSelectedName(), TextProvider::GetCharacterName(CharacterType::Berserk));
    EXPECT_EQ(GetText(GetCarousel(), "window/about/hire/price/amount"),
              ZR_Client::Utils::StringUtils::FormatNumberByDigitNumber(
                  Village().GreatHall().GetPrice(CharacterType::Berserk, /*level*/ 1, /*withDiscount*/ true,
                                                 /*withPersonalOffer*/ true),
                  3));
    EXPECT_THAT(Hire(), Contains(AllOf(HasSubstr("CmdBuyCharacterDesc"), HasSubstr("Berserk"),
                                       HasSubstr("\"OnDrakkar\":false"))));
    AddHiredHero(CharacterViewType::Berserk);
    HideAll();

    Open("templates/scripts/ui/panels/SubpanelsContainer/CharactersPanel");
    SelectType(CharacterType::Rurik);
    EXPECT_TRUE(CanHire());
    ZR_Core::CharacterInfoDesc rurik;
    rurik.Character.DBID = 4712;
    rurik.Character.Type = CharacterViewType::Rurik;
    Village().Arsenal().AddCharacter(rurik, {});
    EXPECT_FALSE(CanHire());
    EXPECT_THAT(Errors, IsEmpty());
}

TEST_F(CarouselTest, TheChoiceRemainsWhileThePlayerReadsAboutTheHero) {
    // The ship has space, so new heroes would join it by default. But the player taps an empty place among the raiders.
    ++Village().AdditionalDrakkarCharacterSlotCount;
    const Panel& raiders = Open("templates/scripts/ui/panels/VillageSubpanels/ArsenalCharacters");
    const auto places = raiders.GetObject().GetAllInChildren<ArsenalCharacterScrollItem>();
    const auto* const emptyPlace = places.Find([](const auto& place) { return !place->Character(); });
    ASSERT_TRUE(emptyPlace);
    (*emptyPlace)->PerformClick();
    WaitForScreens();
    SelectType(CharacterType::Berserk);
    Tap(GetCarousel(), "window/about/info");
    WaitForScreens();
    ASSERT_TRUE(VillageSubpanels::Current());
    Tap(*UIManager::VillageHeader.Instance()->CurrentPanel(), "canvas/header/back");
    WaitForScreens();
    EXPECT_EQ(GetSelectedName(), TextProvider::GetCharacterName(CharacterType::Berserk));
    EXPECT_THAT(Hire(), Contains(AllOf(HasSubstr("CmdBuyCharacterDesc"), HasSubstr("\"OnDrakkar\":false"))));
    AddHiredHero(CharacterViewType::Berserk);
    EXPECT_THAT(Errors, IsEmpty());
}

TEST_F(CarouselTest, ADragNextToTheHeroesTurnsTheCarousel) {
    const auto firstItem = GetCarousel().GetObject().GetInChildren<CharacterItem>();
    const Vector3f at =
        GetCarousel().GetObject().GetInChildren<Stage>()->Camera()->WorldToScreen(firstItem->GetObject().Position());
    auto& input = engine::Input::Current();
    input.Report(engine::FingerDown{1, {at.X - 200, at.Y + 100}});
    for (float distance = 0; distance < 220; distance += 10) {
        RunFrames(1);
        input.Report(engine::FingerMove{1, {at.X - 200 - distance, at.Y + 100}});
    }
    input.Report(engine::FingerUp{1});
    RunFrames(60);
    // The hero after the strider, who was selected at first.
    EXPECT_EQ(GetSelectedName(), TextProvider::GetCharacterName(CharacterType::Axefighter));
}

TEST_F(CarouselTest, SomeHeroesComeWithTheirStory) {
    Village().ChangeResourceCount(ResourceType::Premium, 100'000, ResourceChangeReason::Tutorial);
    StoreCharacterInfoUtils::TryBuy(StoreCharacterInfoUtils::CreateDefault(CharacterType::Gunnar));
    WaitForBoard();
    BoardTest::Tap(0);
    WaitForBoard();
    EXPECT_FALSE(Boards().CurrentMessage());
    AddHiredHero(CharacterViewType::Gunnar);
    EXPECT_EQ(GetShownType(), UIMessageBoardType::ComicsBundleBought);
}

TEST_F(CarouselTest, ASelectedHeroShowsTheirAbilitiesAfterAWhile) {
    const auto spearman = GetCarousel().GetObject().GetAllInChildren<CharacterItem>()[1];
    const auto isActive = [&] {
        return spearman->GetObject().GetInChildren<engine::Animation>()->IsPlaying("sp_menu_active");
    };
    GetCarousel().SelectCharacter(CharacterType::Spearman);
    RunFrames(40);
    EXPECT_FALSE(isActive());
    RunFrames(20);
    EXPECT_TRUE(isActive());
    RunFrames(200);
    EXPECT_FALSE(isActive());
    SelectType(CharacterType::Strider);
    GetCarousel().SelectCharacter(CharacterType::Spearman);
    RunFrames(30);
    SelectType(CharacterType::Strider);
    EXPECT_FALSE(isActive()) << "the spearman wasn't selected for long enough";
}

TEST_F(CarouselTest, TheArrowsNextToAHeroAlsoChangeTheirStory) {
    SelectType(CharacterType::Rurik);
    Tap(GetCarousel(), "window/about/info");
    WaitForScreens();
    auto& halves = *VillageSubpanels::Current();
    const auto& story = halves.GetPanel<GreatHallCharacterSubpanel>(SubpanelType::GreatHallCharacter, PanelSide::Left);
    const auto& hero = halves.GetPanel<ArsenalCharacterSubpanel>(SubpanelType::ArsenalCharacter, PanelSide::Right);
    const auto isActive = [&](const char* path) { return story.GetObject().Find(path)->IsActive(); };
    const auto isAbout = [&](CharacterType type) {
        return hero.CharacterInfo().CharacterType() == type &&
               GetText(story, "content/ready/story_page/header").find(TextProvider::GetCharacterName(type)) !=
                   std::string::npos;
    };
    EXPECT_TRUE(isAbout(CharacterType::Rurik) && isActive("content/ready/story_page"));
    Tap(hero, "hire/next");
    EXPECT_TRUE(isAbout(CharacterType::Gunnar) && isActive("content/ready/story_page"));
    Tap(hero, "hire/back");
    Tap(hero, "hire/back");
    ASSERT_EQ(hero.CharacterInfo().CharacterType(), CharacterType::Berserk);
    EXPECT_FALSE(isActive("content/ready/tabs/story") || isActive("content/ready/story_page"))
        << "berserks have no story";
    Tap(hero, "hire/next");
    EXPECT_TRUE(isAbout(CharacterType::Rurik) && isActive("content/ready/tabs/story"));
    EXPECT_TRUE(isActive("content/ready/abilities_page")) << "the arrows keep the open tab";
    EXPECT_THAT(Errors, IsEmpty());
}

// ---- Hero pages

struct HeroPageTest : HallScreensTest {
    HeroPageTest() {
        EnterBuilding(PanelType::GreatHallPanel, VillageBuildingType::GreatHall);
        GetHalves(); // opens them
    }
    static GreatHallCharacterSubpanel& Page() {
        return VillageSubpanels::Current()->GetPanel<GreatHallCharacterSubpanel>(SubpanelType::GreatHallCharacter,
                                                                                 PanelSide::Left);
    }
    static bool IsStoryShown() { return Page().GetObject().Find("content/ready/story_page")->IsActive(); }
    std::vector<std::string> ReadPageOf(const ZR_Core::ICharacterInfo& hero, CharacterSource source) {
        GetHalves().ShowCharacterView(hero, PanelSide::Left, source);
        WaitForScreens();
        return ReadTexts(Page().GetObject());
    }
    /// Returns the cooldowns of both abilities that the page shows.
    static std::vector<std::string> ReadCooldowns() {
        std::vector<std::string> times;
        const auto texts = ReadTexts(Page().GetObject());
        for (size_t i = 1; i < texts.size(); ++i)
            if (texts[i - 1] == "Recovery") times.push_back(texts[i]);
        return times;
    }
    static std::vector<std::string> ReadCooldownsOf(const ZR_Core::CharacterDesc& hero) {
        const auto& balance = ZR_Core::Managers::BalanceManager::Instance();
        const auto abilities = balance.GetCharacterBalance(hero.Type);
        const auto time = [&](CharacterEffectType ability, int32_t level) {
            return base::Format("{0:0.#} s", balance.GetAbility(ability, level)->Cooldown);
        };
        return {time(abilities->Ability1, hero.Ability1Level), time(abilities->Ability2, hero.Ability2Level)};
    }
};

TEST_F(HeroPageTest, AStickScrollsTheAbilitiesGradually) {
    CursorController::Instance().ForcedInputType = CursorController::InputType::Gamepad;
    ReadPageOf(*FirstHero(), CharacterSource::Player);
    engine::Input::Current().Report(engine::PadChange{engine::PadPart::RightStickY, -1});
    RunFrames(4);
    EXPECT_THAT(Page().GetObject().Find("content/ready/abilities_page/list")->Get<ZRScrollList>()->Value(),
                AllOf(testing::Gt(0), testing::Lt(0.5f)));
}

TEST_F(HeroPageTest, AHerosAbilitiesGrowWithTheirLevel) {
    const Hero hero = FirstHero(), other = Village().Arsenal().Characters().Values().Last();
    const auto initialTexts = ReadPageOf(*hero, CharacterSource::Player);
    EXPECT_FALSE(IsStoryShown());
    EXPECT_EQ(ReadCooldowns(), ReadCooldownsOf(*hero));
    hero->Ability1Level = 43; // the first ability recovers in 17.599998 s, shown as "17.6 s"
    Village().Arsenal().EventCharacterLevelIncreased.SafeInvoke(*other, {});
    EXPECT_EQ(ReadTexts(Page().GetObject()), initialTexts);
    Village().Arsenal().EventCharacterLevelIncreased.SafeInvoke(*hero, {});
    EXPECT_NE(ReadTexts(Page().GetObject()), initialTexts);
    EXPECT_EQ(ReadCooldowns(), ReadCooldownsOf(*hero));
    EXPECT_THAT(Errors, IsEmpty());
}

TEST_F(HeroPageTest, AHerosAbilitiesFollowRethrownDiceAndAReset) {
    const Hero hero = FirstHero();
    auto& arsenal = Village().Arsenal();
    arsenal.AddCharacterLevelUp({hero->DBID, 1, 1, 1, 1, 1});
    const auto initialTexts = ReadPageOf(*hero, CharacterSource::Player);
    arsenal.RethrowDice(hero->DBID, 1, 6, 6, 6, 6);
    const auto newTexts = ReadTexts(Page().GetObject());
    EXPECT_NE(newTexts, initialTexts);
    arsenal.ResetProgress(hero->DBID);
    EXPECT_NE(ReadTexts(Page().GetObject()), newTexts);
}

TEST_F(HeroPageTest, NamedHeroesStartWithTheirStory) {
    const auto fergus = StoreCharacterInfoUtils::CreateDefault(CharacterType::Fergus);
    for (int32_t time = 0; time < 2; ++time) { // the second time, the page is already open
        EXPECT_THAT(ReadPageOf(fergus, CharacterSource::Store),
                    Contains(HasSubstr("Fergus is heard before he is seen")));
        EXPECT_TRUE(IsStoryShown());
    }
    ReadPageOf(StoreCharacterInfoUtils::CreateDefault(CharacterType::Berserk), CharacterSource::Store);
    EXPECT_FALSE(IsStoryShown());
    EXPECT_FALSE(Page().GetObject().Find("content/ready/tabs/story")->IsActive());
}

// ---- Offers and badges

TEST_F(HallScreensTest, ABadgeCountsHeroesWithDice) {
    for (const auto& [id, hero] : Village().Arsenal().Characters()) hero->CanIncreaseParamsCount = 0;
    auto& hall = EnterBuilding(PanelType::GreatHallPanel, VillageBuildingType::GreatHall);
    const auto& badge = *hall.GetObject().Find("ways/heroes/badge");
    EXPECT_FALSE(badge.IsActive());
    FirstHero()->CanIncreaseParamsCount = 2;
    Village().Arsenal().EventCharacterValorChanged.SafeInvoke(*FirstHero());
    EXPECT_TRUE(badge.IsActive());
    EXPECT_THAT(ReadTexts(badge), ElementsAre("1"));
}

/// If a hero has a discount and a personal offer, the crossed-out price already includes the personal offer.
TEST_F(HallScreensTest, TheDiscountOnAHeroIsTheDifferenceToTheCrossedOutPrice) {
    Environment->ChangeBalance(
        &ZR_Core::Managers::BalanceManager::CharactersDiscounts, [now = GameTime()](auto& discounts) {
            discounts = {ZR_Core::MakeRecord(
                ZR_Core::CharactersDiscountDesc{.StartDate = now.AddDays(-1),
                                                .EndDate = now.AddDays(1),
                                                .Characters = {{PremiumCharacterType::Rurik, 50}}})};
        });
    constexpr auto Offer = ZR_Core::PersonalOfferType::PremiumCharacterRurik;
    Village().PersonalOffersController->RegisterOffer(Offer, GameTime().AddHours(1), "");
    Village().PersonalOffersController->SetPersonalOfferViewed(Offer);
    EnterBuilding(PanelType::GreatHallPanel, VillageBuildingType::GreatHall);
    GetHalves().ShowStoreCharacter(StoreCharacterInfoUtils::CreateDefault(CharacterType::Rurik));
    WaitForScreens();
    const auto& page = GetHalves().GetPanel<ArsenalCharacterSubpanel>(SubpanelType::ArsenalCharacter, PanelSide::Right);
    EXPECT_EQ(GetText(page, "hire/offer/before/percent"), "-50%");
    EXPECT_EQ(base::Parse<int32_t>(GetText(page, "hire/offer/before/amount")),
              base::Parse<int32_t>(GetText(page, "hire/offer/buy/price/amount")) * 2);
}

TEST_F(HallScreensTest, HeroesWithStoriesAreOfferedUntilThePlayerHasThem) {
    auto& screen = EnterBuilding(PanelType::GreatHallPanel, VillageBuildingType::GreatHall);
    auto& row = engine::Instantiate(*engine::Resources::Load<engine::SceneObject>("templates/ui/hall/bundle"),
                                    {.Parent = screen.GetObject()});
    screen.AddBehaviours(row);
    auto& bundle = *row.Get<ComicsBundleScrollItem>();
    int32_t clicks = 0;
    bundle.EventDoubleClicked += [&](ComicsBundleScrollItem&) { ++clicks; };
    const auto price = [](int32_t gold) {
        return Contains(ZR_Client::Utils::StringUtils::FormatNumberByDigitNumber(gold, 3));
    };
    const auto& hall = Village().GreatHall();
    bundle.SetItem(ComicsBundleType::AllCharacters);
    EXPECT_THAT(ReadTexts(row), AllOf(price(hall.GetAllCharactersBundlePrice()), Contains(HasSubstr("20%"))));
    bundle.SetItem(ComicsBundleType::Rurik);
    EXPECT_THAT(ReadTexts(row), price(hall.GetPrice(CharacterType::Rurik, /*level*/ 1, /*withDiscount*/ true,
                                                    /*withPersonalOffer*/ true)));
    bundle.Control()->DoubleClick();
    EXPECT_EQ(clicks, 1);

    ZR_Core::CharacterInfoDesc rurik;
    rurik.Character.DBID = 4711;
    rurik.Character.Type = CharacterViewType::Rurik;
    Village().Arsenal().AddCharacter(rurik, {});
    bundle.SetItem(ComicsBundleType::Rurik);
    bundle.Control()->DoubleClick();
    EXPECT_TRUE(bundle.AlreadyBought());
    EXPECT_EQ(clicks, 1);
    screen.TryRemoveBehavioursImmediate(row);
    EXPECT_THAT(Errors, IsEmpty());
}

}
