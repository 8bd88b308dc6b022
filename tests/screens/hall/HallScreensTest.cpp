#include "app/texts/StringUtils.h"
#include "app/texts/TextProvider.h"
#include "screens/LivelyVillage.h"
#include "screens/hall/CharactersPanel.h"
#include "screens/hall/GreatHallCharacterSubpanel.h"
#include "screens/hall/HeroOffers.h"
#include "screens/shared/prices/StoreCharacterInfoUtils.h"
#include "ui/screens/PanelType.h"
#include "village/heroes/GreatHall.h"

namespace {

using testing::AllOf;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

struct HallScreensTest : LivelyVillage {
    using Hero = base::Ref<ZR_Core::CharacterDesc>;

    /// Returns all readable texts in their order on the screen.
    static std::vector<std::string> Texts(const engine::SceneObject& screen) {
        std::vector<std::string> texts;
        for (const auto& text : screen.GetAllBelow<ZRText>()) texts.push_back(text->Text());
        return texts;
    }
    Hero FirstHero() const { return Village().Arsenal().DrakkarCharacters().begin()->Value; }
};

// ---- Heroes for hire

struct CarouselTest : HallScreensTest {
    CarouselTest() { Open("templates/scripts/ui/panels/SubpanelsContainer/CharactersPanel"); }
    static CharactersPanel& Row() { return dynamic_cast<CharactersPanel&>(*Subpanels().CurrentPanel()); }
    static std::string Chosen() { return Row().GetObject().Find("window/about/title/text")->Get<ZRText>()->Text(); }
    static bool CanHire() { return Row().GetObject().Find("window/about/hire")->IsActive(); }
    void Choose(CharacterType type) {
        Row().SelectCharacter(type);
        Frames(60);
    }
};

TEST_F(CarouselTest, AllStandThereByTheirNumbersUnlessNobodyCanHaveThem) {
    std::vector<CharacterType> types;
    for (const auto& item : Row().GetObject().GetAllBelow<CharacterItem>()) types.push_back(item->CharacterType());
    std::vector<CharacterType> expected;
    for (const CharacterType type : base::EnumValues<CharacterType>())
        if (!Session->IsCharacterDisabled(type)) expected.push_back(type);
    EXPECT_EQ(types, expected);
    EXPECT_EQ(Chosen(), TextProvider::GetCharacterName(expected[2])) << "others stand on both sides of him";
}

TEST_F(CarouselTest, WhoIsChosenIsHiredForHisPlaceAndPremiumHeroesOnlyOnce) {
    Row().SetOnDrakkarValue(false);
    Choose(CharacterType::Berserk);
    EXPECT_EQ(Chosen(), TextProvider::GetCharacterName(CharacterType::Berserk));
    EXPECT_EQ(Text(Row(), "window/about/hire/price/amount"),
              ZR_Client::Utils::StringUtils::FormatNumberByDigitNumber(
                  Village().GreatHall().GetPrice(CharacterType::Berserk, 1, true, true), 3));
    Host->Told();
    Tap(Row(), "window/about/hire");
    Wait();
    ASSERT_EQ(Shown(), UIMessageBoardType::ConfirmHireCharacter);
    BoardTest::Tap(0);
    Wait();
    EXPECT_THAT(Host->Told(), Contains(AllOf(HasSubstr("CmdBuyCharacterDesc"), HasSubstr("Berserk"),
                                             HasSubstr("\"OnDrakkar\":false"))));
    BringHero(CharacterViewType::Berserk);
    HideAll();

    Open("templates/scripts/ui/panels/SubpanelsContainer/CharactersPanel");
    Choose(CharacterType::Rurik);
    EXPECT_TRUE(CanHire());
    ZR_Core::CharacterInfoDesc rurik;
    rurik.Character.DBID = 4712;
    rurik.Character.Type = CharacterViewType::Rurik;
    Village().Arsenal().AddCharacter(rurik, {});
    EXPECT_FALSE(CanHire());
    EXPECT_THAT(Errors, IsEmpty());
}

TEST_F(CarouselTest, ADragBesideThemTurnsIt) {
    const auto first = Row().GetObject().GetBelow<CharacterItem>();
    const Vector3f at = Row().GetObject().GetBelow<Stage>()->Camera()->WorldToScreen(first->GetObject().Position());
    auto& input = engine::Input::Current();
    input.Report(engine::FingerDown{1, {at.X - 200, at.Y + 100}});
    for (float way = 0; way < 220; way += 10) {
        Frames(1);
        input.Report(engine::FingerMove{1, {at.X - 200 - way, at.Y + 100}});
    }
    input.Report(engine::FingerUp{1});
    Frames(60);
    EXPECT_EQ(Chosen(), TextProvider::GetCharacterName(CharacterType::Axefighter));
}

TEST_F(CarouselTest, SomeHeroesBringTheirStory) {
    Village().ChangeResourceCount(ResourceType::Premium, 100'000, ResourceChangeReason::Tutorial);
    StoreCharacterInfoUtils::TryBuy(StoreCharacterInfoUtils::CreateDefault(CharacterType::Gunnar));
    Wait();
    BoardTest::Tap(0);
    Wait();
    EXPECT_FALSE(Boards().CurrentMessage());
    BringHero(CharacterViewType::Gunnar);
    EXPECT_EQ(Shown(), UIMessageBoardType::ComicsBundleBought);
}

TEST_F(CarouselTest, WhoIsLookedAtForAWhileShowsWhatHeCanDo) {
    const auto hero = Row().GetObject().GetAllBelow<CharacterItem>()[1];
    const auto isActive = [&] { return hero->GetObject().GetBelow<engine::Animation>()->IsPlaying("sp_menu_active"); };
    Row().SelectCharacter(CharacterType::Spearman);
    Frames(40);
    EXPECT_FALSE(isActive());
    Frames(20);
    EXPECT_TRUE(isActive());
    Frames(200);
    EXPECT_FALSE(isActive());
    Choose(CharacterType::Strider);
    Row().SelectCharacter(CharacterType::Spearman);
    Frames(30);
    Choose(CharacterType::Strider);
    EXPECT_FALSE(isActive()) << "nobody has looked long enough";
}

// ---- Hero pages

struct HeroPageTest : HallScreensTest {
    HeroPageTest() {
        Enter(PanelType::GreatHallPanel, VillageBuildingType::GreatHall);
        Halves();
    }
    static GreatHallCharacterSubpanel& Page() {
        return VillageSubpanels::Current()->GetPanel<GreatHallCharacterSubpanel>(SubpanelType::GreatHallCharacter,
                                                                                 PanelSide::Left);
    }
    static bool IsStory() { return Page().GetObject().Find("content/ready/story_page")->IsActive(); }
    std::vector<std::string> PageOf(const ZR_Core::ICharacterInfo& hero, CharacterSource source) {
        Halves().ShowCharacterView(hero, PanelSide::Left, source);
        WaitForScreens();
        return Texts(Page().GetObject());
    }
    /// Returns the cooldowns of both abilities that the page shows.
    static std::vector<std::string> Recoveries() {
        std::vector<std::string> times;
        const auto texts = Texts(Page().GetObject());
        for (size_t i = 1; i < texts.size(); ++i)
            if (texts[i - 1] == "Recovery") times.push_back(texts[i]);
        return times;
    }
    static std::vector<std::string> RecoveriesOf(const ZR_Core::CharacterDesc& hero) {
        const auto& balance = ZR_Core::Managers::BalanceManager::Instance();
        const auto abilities = balance.GetCharacterBalance(hero.Type);
        const auto time = [&](CharacterEffectType ability, int32_t level) {
            return base::Format("{0} s", balance.GetAbility(ability, level)->Cooldown);
        };
        return {time(abilities->Ability1, hero.Ability1Level), time(abilities->Ability2, hero.Ability2Level)};
    }
};

TEST_F(HeroPageTest, WhatAHeroCanDoGrowsWithHisLevels) {
    const Hero hero = FirstHero(), other = Village().Arsenal().Characters().Values().Last();
    const auto before = PageOf(*hero, CharacterSource::Player);
    EXPECT_FALSE(IsStory());
    EXPECT_EQ(Recoveries(), RecoveriesOf(*hero));
    hero->Ability1Level += 20;
    Village().Arsenal().EventCharacterLevelIncreased.SafeInvoke(*other, {});
    EXPECT_EQ(Texts(Page().GetObject()), before);
    Village().Arsenal().EventCharacterLevelIncreased.SafeInvoke(*hero, {});
    EXPECT_NE(Texts(Page().GetObject()), before);
    EXPECT_EQ(Recoveries(), RecoveriesOf(*hero));
    EXPECT_THAT(Errors, IsEmpty());
}

TEST_F(HeroPageTest, WhoHasANameTellsOfHimselfFirst) {
    const auto fergus = StoreCharacterInfoUtils::CreateDefault(CharacterType::Fergus);
    for (int32_t time = 0; time < 2; ++time) { // also while the page is open
        EXPECT_THAT(PageOf(fergus, CharacterSource::Store), Contains(HasSubstr("Fergus is heard before he is seen")));
        EXPECT_TRUE(IsStory());
    }
    PageOf(StoreCharacterInfoUtils::CreateDefault(CharacterType::Berserk), CharacterSource::Store);
    EXPECT_FALSE(IsStory());
    EXPECT_FALSE(Page().GetObject().Find("content/ready/tabs/story")->IsActive());
}

// ---- Offers and signs

TEST_F(HallScreensTest, ABadgeCountsHeroesWithDice) {
    for (const auto& [id, hero] : Village().Arsenal().Characters()) hero->CanIncreaseParamsCount = 0;
    auto& hall = Enter(PanelType::GreatHallPanel, VillageBuildingType::GreatHall);
    const auto& badge = *hall.GetObject().Find("ways/heroes/badge");
    EXPECT_FALSE(badge.IsActive());
    FirstHero()->CanIncreaseParamsCount = 2;
    Village().Arsenal().EventCharacterValorChanged.SafeInvoke(*FirstHero());
    EXPECT_TRUE(badge.IsActive());
    EXPECT_THAT(Texts(badge), ElementsAre("1"));
}

TEST_F(HallScreensTest, HeroesWithStoriesAreOfferedUntilThePlayerHasThem) {
    auto& screen = Enter(PanelType::GreatHallPanel, VillageBuildingType::GreatHall);
    auto& row = engine::Instantiate(*engine::Resources::Load<engine::SceneObject>("templates/ui/hall/bundle"),
                                    {.Parent = screen.GetObject()});
    screen.AddBehaviours(row);
    auto& bundle = *row.Get<ComicsBundleScrollItem>();
    int32_t wishes = 0;
    bundle.EventDoubleClicked += [&](ComicsBundleScrollItem&) { ++wishes; };
    const auto price = [](int32_t gold) {
        return Contains(ZR_Client::Utils::StringUtils::FormatNumberByDigitNumber(gold, 3));
    };
    const auto& hall = Village().GreatHall();
    bundle.SetItem(ComicsBundleType::AllCharacters);
    EXPECT_THAT(Texts(row), AllOf(price(hall.GetAllCharactersBundlePrice()), Contains(HasSubstr("20% less"))));
    bundle.SetItem(ComicsBundleType::Rurik);
    EXPECT_THAT(Texts(row), price(hall.GetPrice(CharacterType::Rurik, 1, true, true)));
    bundle.Control()->DoubleClick();
    EXPECT_EQ(wishes, 1);

    ZR_Core::CharacterInfoDesc rurik;
    rurik.Character.DBID = 4711;
    rurik.Character.Type = CharacterViewType::Rurik;
    Village().Arsenal().AddCharacter(rurik, {});
    bundle.SetItem(ComicsBundleType::Rurik);
    bundle.Control()->DoubleClick();
    EXPECT_TRUE(bundle.AlreadyBought());
    EXPECT_EQ(wishes, 1);
    screen.TryRemoveBehavioursImmediate(row);
    EXPECT_THAT(Errors, IsEmpty());
}

}
