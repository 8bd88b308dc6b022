#include "base/Describe.h"
#include "client/village/CardsControllerClient.h"
#include "client/village/PlayersVillage.h"
#include "engine/resources/AssetLibrary.h"
#include "game/balance/BalanceManager.h"
#include "protocol/metagame/CardCommands.h"
#include "protocol/metagame/CharacterCommands.h"
#include "screens/FilledVillageTest.h"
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

/// A half that only has the dice page. Its type is ArsenalGlyph, which the game itself doesn't use.
class TestDiceHalf final : public VillageBuildingSubpanel, public IDiceSubpanel {
public:
    void SetOpenSource(::OpenSourceType, bool) override {}
    void SetCharacter(const ZR_Core::ICharacterInfo&) override {}
    void LoadCharacter(const base::Ref<PlayerHeroes>&) override {}
    void SetCharactersListForComicsBundle(const BXList<ZR_Core::StoreCharacterInfo>&) override {}
    void RefreshCharacterForComicsBundle() override {}
    void SetDefaultItem(CharacterSlotType) override {}
    void EquipItem(const ZR_Core::EquipmentItemDesc&, CharacterSlotType) override {}

    ::OpenSourceType OpenSource() const override { return ::OpenSourceType::Arsenal; }
    ZR_Core::ICharacterInfo CharacterInfo() const override { return *Hero; }
    bool IsOtherPlayer() const override { return false; }
    base::Ref<PlayerHeroes> OtherPlayerHeroes() const override { return nullptr; }
    RECORD(TestDiceHalf)

    base::Ref<ZR_Core::CharacterDesc> Hero;
};
DESCRIBE(TestDiceHalf, Base<VillageBuildingSubpanel>)

/// A hero who has enough valor for the next level, and can throw the dice for it.
struct DiceTest : FilledVillageTest {
    static constexpr const char* Stats = "content/ready/dice/page/stats/";

    DiceTest() {
        engine::AssetLibrary::Current().Resources->Add(VillageSubpanels::Folder + "/ArsenalGlyph.json", [] {
            const auto text = base::AsBytes(R"({ "template": "templates/ui/village/half",
                "components": [{ "type": "TestDiceHalf" }],
                "children": [{ "name": "content", "children": [{ "name": "ready", "components": [{ "type": "UITabGroupBehaviour" }],
                    "children": [{ "name": "dice", "template": "templates/ui/arsenal/dice/page" }] }] }] })");
            return base::Bytes(text.begin(), text.end());
        });
        Open("templates/scripts/ui/panels/VillageSubpanels/SmithEquipment"); // the left half
        m_half = VillageSubpanels::Current()->GetPanel<TestDiceHalf>(SubpanelType::ArsenalGlyph, PanelSide::Right);
        Half().Hero = Heroes().Characters().begin()->Value;
        auto& village = ::Village();
        village.ChangeResourceCountClient(ResourceType::Premium, 1000, ResourceChangeReason::ReThrowDice);
        Heroes().AddValor(Half().Hero->DBID,
                          Balance().GetCharacterValorByLevel(Half().Hero->Level() + 1) - Half().Hero->Valor);
        Half().Hero->CurThrowDicesAttemptsCount = Heroes().GetMaxThrowDicesAttemptsCount(Half().Hero->Type);
        ShowHalf(SubpanelType::ArsenalGlyph, PanelSide::Right);
        RunFrames(5);
        Host->PopMessages();
    }
    TestDiceHalf& Half() const { return *m_half; }
    ZR_Core::CharacterDesc& Hero() const { return *Half().Hero; }
    ::Arsenal& Heroes() const { return Village().Arsenal(); }
    bool IsWidgetActive(const std::string& widget) const {
        return Half().GetObject().Find(Stats + widget)->IsActiveInHierarchy();
    }
    void Press(const std::string& widget) {
        ASSERT_TRUE(IsWidgetActive(widget)) << widget;
        Tap(Half(), Stats + widget);
    }
    /// The host's value for dice that haven't been thrown.
    static constexpr std::array<int32_t, 4> NoDice{-1, -1, -1, -1};

    /// Sends the values of all four dice after a throw, and those before it.
    void SendDice(ThrowMode mode, std::array<int32_t, 4> values, std::array<int32_t, 4> previousValues) const {
        Host->SendToClient<CmdThrowDiceAnswerDesc>([&](auto& answer) {
            answer.CharacterDBID = Hero().DBID;
            answer.Mode = mode;
            std::tie(answer.HealthDice, answer.DamageDice, answer.Ability1Dice, answer.Ability2Dice) =
                std::tuple_cat(values);
            std::tie(answer.HealthPrev, answer.DamagePrev, answer.Ability1Prev, answer.Ability2Prev) =
                std::tuple_cat(previousValues);
        });
    }
    void WaitForDice() {
        for (int32_t i = 0; i < 200 && !IsWidgetActive("take"); ++i) RunFrames(5);
    }

private:
    engine::Handle<TestDiceHalf> m_half;
};

TEST_F(DiceTest, ALevelIsReachedWithTheThrownDice) {
    EXPECT_FALSE(IsWidgetActive("take"));
    HeroStats stats;
    stats.Refresh(Hero(), nullptr);
    const auto [own, total] = stats.GetValue(SlotStatsInfoType::Damage);
    EXPECT_LT(own, total) << "the equipment adds to the hero's own value";
    EXPECT_EQ(GetText(Half(), Stats + std::string("damage/figures/own")), base::ToText(int32_t(own)));
    EXPECT_EQ(GetText(Half(), Stats + std::string("damage/figures/total")), base::ToText(int32_t(total)));
    Press("throw");
    EXPECT_THAT(Host->PopMessages(), Contains(HasSubstr("CmdThrowDiceDesc")));
    EXPECT_FALSE(IsWidgetActive("throw")) << "after the first throw, each die has its own button";
    SendDice(ThrowMode::All, {6, 2, 3, 4}, NoDice);
    EXPECT_FALSE(IsWidgetActive("take")) << "the dice are still rolling";
    WaitForDice();
    EXPECT_FALSE(Half().GetObject().Find(Stats + std::string("health/result"))->Get<engine::Animation>()->IsPlaying())
        << "there is no previous value to compare it with";
    EXPECT_FALSE(IsWidgetActive("health/free") || IsWidgetActive("health/throw")) << "a 6 can't be improved";
    EXPECT_TRUE(IsWidgetActive("damage/free") || IsWidgetActive("damage/throw"));

    const int32_t health = Hero().HealthIncrement;
    Press("take");
    WaitForBoard();
    ASSERT_EQ(GetShownType(), UIMessageBoardType::ConfirmCharacterLevelUp);
    BoardTest::Tap(0);
    WaitForBoard();
    EXPECT_EQ(Hero().HealthIncrement, health + 6);
    EXPECT_THAT(Host->PopMessages(), Contains(HasSubstr("CmdIncreaseLevelDesc")));
    EXPECT_FALSE(IsWidgetActive("take") || IsWidgetActive("health/die"));
    EXPECT_TRUE(IsWidgetActive("health/luck"));
    EXPECT_TRUE(IsInputFree());
    EXPECT_THAT(Errors, IsEmpty());
}

TEST_F(DiceTest, AnotherThrowCostsGoldUnlessTheHostIsDisconnected) {
    Press("throw");
    SendDice(ThrowMode::All, {5, 2, 3, 4}, NoDice);
    WaitForDice();
    Hero().CurThrowDicesAttemptsCount = 1; // the last throw, which costs gold
    Heroes().EventCharacterValorChanged.SafeInvoke(Hero());
    const auto gold = [this] { return Village().GetResourceCount(ResourceType::Premium); };
    const int32_t initialGold = gold(),
                  cost = Balance().GetThrowDicesCost(1, Hero().Type, Balance().GeneralSettings->ReThrowDiceCost,
                                                     Village().VIPPoints());
    Press("damage/throw");
    EXPECT_EQ(gold(), initialGold - cost);
    SendDice(ThrowMode::Damage, {5, 4, 3, 4}, {5, 2, 3, 4});
    const auto result = Half().GetObject().Find(Stats + std::string("damage/result"))->Get<engine::Animation>();
    for (int32_t i = 0; i < 1000 && !result->IsPlaying(); ++i) RunFrames(1);
    EXPECT_TRUE(result->IsPlaying("dice_roll_success")) << "the previous value was 2";
    WaitForDice();
    EXPECT_EQ(Hero().CurrentDamageDiceValue, 4);
    EXPECT_FALSE(IsWidgetActive("damage/throw")) << "no throw is left";

    Hero().CurThrowDicesAttemptsCount = 1;
    Heroes().EventCharacterValorChanged.SafeInvoke(Hero());
    Host->CloseConnection();
    Press("damage/throw");
    EXPECT_EQ(gold(), initialGold - cost);
    EXPECT_TRUE(IsInputFree());
}

TEST_F(DiceTest, TheLuckOfEachLevelIsShownNewestFirst) {
    const int32_t id = Hero().DBID;
    // The dice for health show 1, 4 and 6: 0%, 60% and 100% luck, which is 53% on average.
    Heroes().SyncCharacterLevelUps({{id, 1, 1, 1, 1, 1}, {id, 2, 4, 1, 1, 1}, {id, 3, 6, 1, 1, 1}});
    Heroes().EventCharacterValorChanged.SafeInvoke(Hero());
    EXPECT_EQ(Half().GetObject().Find(Stats + std::string("health/luck/content/word"))->Get<ZRText>()->Text(), "53%");
    Press("health/luck");
    RunFrames(5);
    const auto getRowTexts = [this] {
        std::vector<std::string> texts;
        auto rows = Half().GetObject().GetAllInChildren<DiceHistoryItem>(engine::Inactive::Included);
        std::ranges::sort(rows, {}, [](const auto& row) { return row->Index; });
        for (const auto& row : rows) texts.push_back(row->GetObject().Find("text")->Get<ZRText>()->Text());
        return texts;
    };
    EXPECT_THAT(getRowTexts(), ElementsAre("Level 3", "Level 2", "Level 1"));
    Tap(Half(), "content/ready/dice/page/history/back");
    EXPECT_EQ(Half().GetObject().Find(Stats + std::string("health/luck/content/word"))->Get<ZRText>()->Text(), "53%");
    EXPECT_THAT(Errors, IsEmpty());
}

TEST_F(DiceTest, ACardRethrowsTheDieOfALevel) {
    const int32_t id = Hero().DBID;
    Heroes().SyncCharacterLevelUps({{id, 1, 2, 1, 1, 1}});
    Heroes().EventCharacterValorChanged.SafeInvoke(Hero());
    const auto* const kind =
        Balance().CardsSettings.Find([](const auto& card) { return card->Type() == CardType::RethrowDice; });
    const CardQuality quality = (*kind)->Qualities.begin()->Key;
    PlayerCardList().AddCardToPlayer(CardsHelper::CreateCard(7, (*kind)->ID, quality));
    Press("health/luck");
    RunFrames(5);
    const auto row = Half().GetObject().GetInChildren<DiceHistoryItem>();
    TapOn(Half(), *row->GetObject().Find("again"));
    row->GetObject()
        .GetInChildren<ContextMenuOpener>()
        ->CurrentContextMenu()
        ->GetObject()
        .GetInChildren<ContextButton>()
        ->OnClick();
    WaitForBoard();
    ASSERT_EQ(GetShownType(), UIMessageBoardType::ShowCards);
    BoardTest::Tap(*Board().GetObject().Find("window/buttons/use"));
    EXPECT_THAT(Host->PopMessages(), Contains(AllOf(HasSubstr("CmdApplyCardDesc"), HasSubstr("\"Level\":1"))));

    Host->SendToClient<ZR_MultiplayerCore::CmdApplyCardAnswerDesc>([&](auto& answer) {
        answer.CardID = 7;
        answer.SetCardType(CardType::RethrowDice);
        dynamic_cast<ZR_Core::RethrowDiceCardBonusData&>(*answer.BonusData).HealthDiceValue = 5;
        auto& choice = dynamic_cast<ZR_Core::RethrowDiceCardDataForApply&>(*answer.DataForApply);
        std::tie(choice.ThrowMode, choice.CharacterID, choice.Level) = std::tuple(ThrowMode::Health, id, 1);
    });
    WaitForBoard();
    RunFrames(200);
    EXPECT_EQ(row->GetObject().Find("sum")->Get<ZRText>()->Text(), "+75"); // 15 health for each pip
    EXPECT_TRUE(IsInputFree());
    EXPECT_THAT(Errors, IsEmpty());
}

}
