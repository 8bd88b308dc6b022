#include "base/Describe.h"
#include "client/village/CardsControllerClient.h"
#include "client/village/PlayersVillage.h"
#include "engine/resources/AssetLibrary.h"
#include "game/balance/BalanceManager.h"
#include "protocol/metagame/CardCommands.h"
#include "protocol/metagame/CharacterCommands.h"
#include "screens/LivelyVillage.h"
#include "screens/arsenal/dice/ArsenalCharacterStatsTab.h"
#include "ui/context/ContextButton.h"
#include "village/cards/CardsHelper.h"

namespace {

using namespace ZR_Client::UI::Village;
using testing::AllOf;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using ZR_Client::UI::ContextMenu::ContextButton;
using ZR_MultiplayerCore::CmdThrowDiceAnswerDesc;

/// A half that only has the dice page.
class DiceHalfOfTest final : public VillageBuildingSubpanel, public IDiceHalf {
public:
    void SetOpenSource(::OpenSourceType, bool) override {}
    void SetCharacter(const ZR_Core::ICharacterInfo&) override {}
    void LoadCharacter(const base::Ref<HeroesOfPlayer>&) override {}
    void SetCharactersListForComicsBundle(const BXList<ZR_Core::StoreCharacterInfo>&) override {}
    void RefreshCharacterForComicsBundle() override {}
    void SetDefaultItem(CharacterSlotType) override {}
    void EquipItem(const ZR_Core::EquipmentItemDesc&, CharacterSlotType) override {}

    ::OpenSourceType OpenSource() const override { return ::OpenSourceType::Arsenal; }
    ZR_Core::ICharacterInfo CharacterInfo() const override { return *Hero; }
    bool IsOtherPlayer() const override { return false; }
    base::Ref<HeroesOfPlayer> OthersHeroes() const override { return nullptr; }
    RECORD(DiceHalfOfTest)

    base::Ref<ZR_Core::CharacterDesc> Hero;
};
DESCRIBE(DiceHalfOfTest, Base<VillageBuildingSubpanel>)

/// A hero who has reached a new level, and the hero's dice.
struct DiceTest : LivelyVillage {
    static constexpr const char* Stats = "content/ready/dice/page/stats/";

    DiceTest() {
        engine::AssetLibrary::Current().Resources->Add(VillageSubpanels::Folder + "/ArsenalGlyph.json", [] {
            const auto text = base::AsBytes(R"({ "template": "templates/ui/village/half",
                "components": [{ "type": "DiceHalfOfTest" }],
                "children": [{ "name": "content", "children": [{ "name": "ready", "components": [{ "type": "UITabGroupBehaviour" }],
                    "children": [{ "name": "dice", "template": "templates/ui/arsenal/dice/page" }] }] }] })");
            return base::Bytes(text.begin(), text.end());
        });
        Open("templates/scripts/ui/panels/VillageSubpanels/SmithEquipment");
        m_half = VillageSubpanels::Current()->GetPanel<DiceHalfOfTest>(SubpanelType::ArsenalGlyph, PanelSide::Right);
        Half().Hero = Heroes().Characters().begin()->Value;
        auto& village = ::Village();
        village.ChangeResourceCountClient(ResourceType::Premium, 1000, ResourceChangeReason::ReThrowDice);
        Heroes().AddValor(Half().Hero->DBID,
                          Balance().GetCharacterValorByLevel(Half().Hero->Level() + 1) - Half().Hero->Valor);
        Half().Hero->CurThrowDicesAttemptsCount = Heroes().GetMaxThrowDicesAttemptsCount(Half().Hero->Type);
        ShowHalf(SubpanelType::ArsenalGlyph, PanelSide::Right);
        Frames(5);
        Host->Told();
    }
    DiceHalfOfTest& Half() const { return *m_half; }
    ZR_Core::CharacterDesc& Hero() const { return *Half().Hero; }
    ::Arsenal& Heroes() const { return Village().Arsenal(); }
    bool Has(const std::string& widget) const { return Half().GetObject().Find(Stats + widget)->IsActiveInHierarchy(); }
    void Press(const std::string& widget) {
        ASSERT_TRUE(Has(widget)) << widget;
        Tap(Half(), Stats + widget);
    }
    static constexpr std::array<int32_t, 4> None{-1, -1, -1, -1}; ///< the host's value for dice that haven't been
                                                                  ///< thrown

    /// Sends the host's values of all four dice.
    void Answer(ThrowMode mode, std::array<int32_t, 4> now, std::array<int32_t, 4> before) const {
        Host->Say<CmdThrowDiceAnswerDesc>([&](auto& answer) {
            answer.CharacterDBID = Hero().DBID;
            answer.Mode = mode;
            std::tie(answer.HealthDice, answer.DamageDice, answer.Ability1Dice, answer.Ability2Dice) =
                std::tuple_cat(now);
            std::tie(answer.HealthPrev, answer.DamagePrev, answer.Ability1Prev, answer.Ability2Prev) =
                std::tuple_cat(before);
        });
    }
    void WaitForDice() {
        for (int32_t i = 0; i < 200 && !Has("take"); ++i) Frames(5);
    }

private:
    engine::Handle<DiceHalfOfTest> m_half;
};

TEST_F(DiceTest, ALevelIsTakenWithWhatTheDiceShow) {
    EXPECT_FALSE(Has("take"));
    HeroFigures figures;
    figures.Refresh(Hero(), nullptr);
    const auto [own, total] = figures.Of(SlotStatsInfoType::Damage);
    EXPECT_LT(own, total) << "he wears something";
    EXPECT_EQ(Text(Half(), Stats + std::string("damage/figures/own")), base::ToText(int32_t(own)));
    EXPECT_EQ(Text(Half(), Stats + std::string("damage/figures/total")), base::ToText(int32_t(total)));
    Press("throw");
    EXPECT_THAT(Host->Told(), Contains(HasSubstr("CmdThrowDiceDesc")));
    EXPECT_FALSE(Has("throw")) << "he throws once";
    Answer(ThrowMode::All, {6, 2, 3, 4}, None);
    EXPECT_FALSE(Has("take")) << "the dice still roll";
    WaitForDice();
    EXPECT_FALSE(Half().GetObject().Find(Stats + std::string("health/result"))->Get<engine::Animation>()->IsPlaying())
        << "there is nothing that it is better than";
    EXPECT_FALSE(Has("health/free") || Has("health/throw")) << "it can't be better";
    EXPECT_TRUE(Has("damage/free") || Has("damage/throw"));

    const int32_t health = Hero().HealthIncrement;
    Press("take");
    Wait();
    ASSERT_EQ(Shown(), UIMessageBoardType::ConfirmCharacterLevelUp);
    BoardTest::Tap(0);
    Wait();
    EXPECT_EQ(Hero().HealthIncrement, health + 6);
    EXPECT_THAT(Host->Told(), Contains(HasSubstr("CmdIncreaseLevelDesc")));
    EXPECT_FALSE(Has("take") || Has("health/die"));
    EXPECT_TRUE(Has("health/luck"));
    EXPECT_TRUE(IsInputFree());
    EXPECT_THAT(Errors, IsEmpty());
}

TEST_F(DiceTest, AThrowCostsGoldWhenTheHostHearsOfIt) {
    Press("throw");
    Answer(ThrowMode::All, {5, 2, 3, 4}, None);
    WaitForDice();
    Hero().CurThrowDicesAttemptsCount = 1; // no free throw is left
    Heroes().EventCharacterValorChanged.SafeInvoke(Hero());
    const auto gold = [this] { return Village().GetResourceCount(ResourceType::Premium); };
    const int32_t before = gold(),
                  cost = Balance().GetThrowDicesCost(1, Hero().Type, Balance().GeneralSettings->ReThrowDiceCost,
                                                     Village().VIPPoints());
    Press("damage/throw");
    EXPECT_EQ(gold(), before - cost);
    Answer(ThrowMode::Damage, {5, 4, 3, 4}, {5, 2, 3, 4});
    const auto result = Half().GetObject().Find(Stats + std::string("damage/result"))->Get<engine::Animation>();
    for (int32_t i = 0; i < 1000 && !result->IsPlaying(); ++i) Frames(1);
    EXPECT_TRUE(result->IsPlaying("dice_roll_success")) << "it was 2 before";
    WaitForDice();
    EXPECT_EQ(Hero().CurrentDamageDiceValue, 4);
    EXPECT_FALSE(Has("damage/throw")) << "that was the last one";

    Hero().CurThrowDicesAttemptsCount = 1;
    Heroes().EventCharacterValorChanged.SafeInvoke(Hero());
    Host->Leave();
    Press("damage/throw");
    EXPECT_EQ(gold(), before - cost);
    EXPECT_TRUE(IsInputFree());
}

TEST_F(DiceTest, TheLuckOfEachLevelIsToldNewestFirst) {
    const int32_t id = Hero().DBID;
    Heroes().SyncCharacterLevelUps({{id, 1, 1, 1, 1, 1}, {id, 2, 4, 1, 1, 1}, {id, 3, 6, 1, 1, 1}});
    Heroes().EventCharacterValorChanged.SafeInvoke(Hero());
    EXPECT_EQ(Half().GetObject().Find(Stats + std::string("health/luck/content/word"))->Get<ZRText>()->Text(), "53%");
    Press("health/luck");
    Frames(5);
    const auto shown = [this] {
        std::vector<std::string> texts;
        auto rows = Half().GetObject().GetAllBelow<DiceHistoryItem>(engine::Inactive::Included);
        std::ranges::sort(rows, {}, [](const auto& row) { return row->Index; });
        for (const auto& row : rows) texts.push_back(row->GetObject().Find("text")->Get<ZRText>()->Text());
        return texts;
    };
    EXPECT_THAT(shown(), ElementsAre("Level 3", "Level 2", "Level 1"));
    Tap(Half(), "content/ready/dice/page/history/back");
    EXPECT_EQ(Half().GetObject().Find(Stats + std::string("health/luck/content/word"))->Get<ZRText>()->Text(), "53%");
    EXPECT_THAT(Errors, IsEmpty());
}

TEST_F(DiceTest, ACardThrowsTheDieOfALevelAgain) {
    const int32_t id = Hero().DBID;
    Heroes().SyncCharacterLevelUps({{id, 1, 2, 1, 1, 1}});
    Heroes().EventCharacterValorChanged.SafeInvoke(Hero());
    const auto* const kind =
        Balance().CardsSettings.Find([](const auto& card) { return card->Type() == CardType::RethrowDice; });
    const CardQuality quality = (*kind)->Qualities.begin()->Key;
    PlayersCards().AddCardToPlayer(CardsHelper::CreateCard(7, (*kind)->ID, quality));
    Press("health/luck");
    Frames(5);
    const auto row = Half().GetObject().GetBelow<DiceHistoryItem>();
    TapOn(Half(), *row->GetObject().Find("again"));
    row->GetObject()
        .GetBelow<ContextMenuOpener>()
        ->CurrentContextMenu()
        ->GetObject()
        .GetBelow<ContextButton>()
        ->OnClick();
    Wait();
    ASSERT_EQ(Shown(), UIMessageBoardType::ShowCards);
    BoardTest::Tap(*Board().GetObject().Find("window/buttons/use"));
    EXPECT_THAT(Host->Told(), Contains(AllOf(HasSubstr("CmdApplyCardDesc"), HasSubstr("\"Level\":1"))));

    Host->Say<ZR_MultiplayerCore::CmdApplyCardAnswerDesc>([&](auto& answer) {
        answer.CardID = 7;
        answer.SetCardType(CardType::RethrowDice);
        dynamic_cast<ZR_Core::RethrowDiceCardBonusData&>(*answer.BonusData).HealthDiceValue = 5;
        auto& choice = dynamic_cast<ZR_Core::RethrowDiceCardDataForApply&>(*answer.DataForApply);
        std::tie(choice.ThrowMode, choice.CharacterID, choice.Level) = std::tuple(ThrowMode::Health, id, 1);
    });
    Wait();
    Frames(200);
    EXPECT_EQ(row->GetObject().Find("sum")->Get<ZRText>()->Text(), "+75");
    EXPECT_TRUE(IsInputFree());
    EXPECT_THAT(Errors, IsEmpty());
}

}
