#include "protocol/metagame/Account.h"

#include "app/profile/Profile.h"
#include "app/texts/StringExt.h"
#include "core/utils/RSAKey.h"
#include "game/data/web/ZRCryptoUtils.h"
#include "protocol/metagame/Registration.h"
#include "screens/VillageScreensTest.h"
#include "screens/account/DeleteAccountMessageBoard.h"
#include "screens/account/NetworkStatus.h"

namespace {

using namespace ZR_MultiplayerCore;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

struct AccountPageTest : VillageScreensTest {
    using enum UIMessageBoardType;
    AccountPageTest() {
        ZR_Core::ZRCryptoUtils::Init(
            {.PasswordPublicKey = BX::Core::RSAKey::Generate().ToXmlString(BX::Core::RSAKey::Part::Public)});
        GetHalves().ShowAccount();
        WaitForScreens();
    }
    ~AccountPageTest() override { HideAll(); }
    Panel& Half() { return *GetHalves().GetCurrentSubpanel(PanelSide::Right); }
    SubpanelType HalfType() { return dynamic_cast<VillageBuildingSubpanel&>(Half()).SubpanelType(); }
    void Press(std::string_view path) {
        Tap(Half(), "content/ready/" + std::string(path));
        WaitForBoard();
        WaitForScreens();
    }
    void FillField(std::string_view path, const std::string& text) { FindField(path).SetText(text); }
    InputFieldAdapter& FindField(std::string_view path) {
        return *Half().GetObject().Find("content/ready/" + std::string(path))->Get<InputFieldAdapter>();
    }
    /// Closes the shown board and returns its type.
    std::optional<UIMessageBoardType> CloseBoard() {
        const auto shown = GetShownType();
        if (shown) BoardTest::Tap(0);
        WaitForBoard();
        WaitForScreens();
        return shown;
    }
    template <class T> void SendAnswer(TextMessage error) {
        Host->SendToClient<T>([&](auto& answer) {
            if constexpr (requires { answer.Answer; })
                answer.Answer = error;
            else
                answer.Error = error, answer.Mail = "ann@mail.is";
        });
        WaitForBoard();
    }
};

TEST_F(AccountPageTest, AMailAddressIsLinked) {
    Press("without_mail/connect");
    Press("send");
    EXPECT_EQ(CloseBoard(), AnyFieldEmpty);
    FillField("enter/mail", "Ann Mail.is");
    FillField("enter/password", "longship");
    FillField("enter/again", "Longship");
    Press("send");
    EXPECT_EQ(CloseBoard(), WrongEmailFormat);
    FillField("enter/mail", "Ann@Mail.is");
    Press("send");
    EXPECT_EQ(CloseBoard(), PasswordConfirmFailed);
    EXPECT_THAT(Host->PopMessages(), IsEmpty());
    FillField("enter/again", "longship");
    Press("send");
    EXPECT_THAT(Host->PopMessages(),
                ElementsAre(testing::AllOf(HasSubstr("CmdLinkMailDesc"), Not(HasSubstr("longship")))));
    SendAnswer<CmdLinkMailAnswerDesc>(TextMessage::EmailAlreadyRegistered);
    EXPECT_EQ(CloseBoard(), EmailAlreadyRegistered);
    EXPECT_EQ(FindField("enter/mail").Text(), "Ann@Mail.is") << "the typed text is still there";
    Press("send");
    SendAnswer<CmdLinkMailAnswerDesc>(TextMessage::None);
    EXPECT_EQ(CloseBoard(), ConfirmationEmailSended);
    EXPECT_EQ(HalfType(), SubpanelType::ProfileAccount);
    EXPECT_EQ(Half().GetObject().Find("content/ready/with_mail/address/text")->Get<ZRText>()->Text(), "ann@mail.is");
}

TEST_F(AccountPageTest, APasswordIsChangedOrForgotten) {
    GetHalves().ShowChangePassword(ChangePasswordState::ChangePassword);
    WaitForScreens();
    const auto change = [&](const char* old, TextMessage answer) {
        FillField("change/old", old);
        FillField("change/new", "drakkar");
        FillField("change/again", "drakkar");
        Press("send");
        SendAnswer<CmdChangePasswordAnswerDesc>(answer);
        return CloseBoard();
    };
    EXPECT_EQ(change("wrong", TextMessage::WrongOldPassword), WrongOldPassword);
    EXPECT_EQ(change("wrong", TextMessage::AlreadyDisconnected), Default) << "this error has no board of its own";
    EXPECT_EQ(FindField("change/old").Text(), "wrong");
    Press("change/forgot");
    FillField("reset/mail", "ann@mail.is");
    Press("send");
    SendAnswer<CmdForgotPasswordAnswerDesc>(TextMessage::EmailNotRegistered);
    EXPECT_EQ(CloseBoard(), EmailNotRegistered);
    Press("back");
    EXPECT_EQ(FindField("change/old").Text(), "");
    EXPECT_EQ(change("longship", TextMessage::None), PasswordChanged);
    EXPECT_EQ(HalfType(), SubpanelType::ProfileAccount);
    EXPECT_EQ(Profile::Instance().AuthenticationSettings.PlayerPassword, "drakkar");
}

TEST_F(AccountPageTest, AnAccountCannotBeDeletedByMistake) {
    Press("ways/delete");
    ASSERT_EQ(GetShownType(), DeleteAccount);
    SavePicture("DeleteAccount");
    auto& board = dynamic_cast<ZR_Client::UI::DeleteAccountMessageBoard&>(Board());
    const auto field = board.GetObject().GetInChildren<ZRInputField>();
    const auto reasons = board.GetObject().GetAllInChildren<ZR_Client::UI::AccountDeletionReasonToggleBehaviour>();
    ASSERT_EQ(reasons.Count(), 3);
    EXPECT_EQ(board.AccountDeletionReason(), AccountDeletionReason::None);
    field->SetText("delete");
    BoardTest::Tap(0);
    EXPECT_THAT(Host->PopMessages(), IsEmpty());
    field->SetText("DELETE");
    reasons[1]->Toggle().SetChecked(true);
    BoardTest::Tap(0);
    EXPECT_THAT(Host->PopMessages(), ElementsAre(HasSubstr("TechnicalDifficulties")));
    EXPECT_FALSE(IsInputFree());
    EXPECT_TRUE(IsHiding(board.State())) << "the answer comes while the board is still closing";
    Host->SendToClient<CmdDeleteAccountAnswerDesc>(
        [](auto& answer) { answer.DisallowReason = DeleteAccountDisallowReason::ClanLeader; });
    WaitForBoard();
    EXPECT_EQ(CloseBoard(), FailedToDeleteAccountClanLeader);
    EXPECT_TRUE(IsInputFree());

    Press("ways/delete");
    ASSERT_EQ(GetShownType(), DeleteAccount);
    EXPECT_EQ(field->Text(), "") << "the text field is cleared";
    EXPECT_EQ(board.AccountDeletionReason(), AccountDeletionReason::None);
    BoardTest::Tap(0);
    EXPECT_THAT(Host->PopMessages(), IsEmpty());
}

/// A service that accepts every login.
struct TestNetwork final : base::Object, SocialNetwork {
    void Login() override { m_isLoggedIn = true, EventUserLogined.SafeInvoke(); }
    void TryLogin() override {}
    void Logout() override { m_isLoggedIn = false; }
    bool IsLoggedIn() const override { return m_isLoggedIn; }
    void IsSessionValid(Handler<bool>) override {}
    Player CurrentPlayer() const override { return {.ID = "77", .Name = "Ann Berg", .Token = "secret"}; }

private:
    bool m_isLoggedIn = false;
};

TEST_F(AccountPageTest, AnotherServiceCanBeLinkedIfAvailable) {
    GetHalves().ShowSubPanel(PanelSide::Left, SubpanelType::ProfileSocialNetwork);
    WaitForScreens();
    const auto leftHalf = [this] { return GetHalves().GetCurrentSubpanel(PanelSide::Left); };
    EXPECT_FALSE(leftHalf()->GetObject().Find("content/ready")->IsActive());
    Subpanels().HideAllPanels();
    WaitForScreens();

    using enum SocialNetwork::AuthorizeType;
    const auto network = base::Make<TestNetwork>();
    SocialNetwork::Install(Facebook, network);
    GetHalves().ShowSubPanel(PanelSide::Left, SubpanelType::ProfileSocialNetwork);
    WaitForScreens();
    const auto click = [&] {
        Tap(*leftHalf(), "content/ready/facebook");
        RunFrames(3);
    };
    const auto answer = [&](TextMessage error) {
        Host->SendToClient<CmdLinkFacebookAnswerDesc>(
            [&](auto& answer) { answer.Error = error, answer.FacebookID = "77"; });
        WaitForBoard();
    };
    auto& account = Profile::Instance().AuthenticationSettings;
    click();
    EXPECT_THAT(Host->PopMessages(), testing::Contains(HasSubstr("CmdLinkFacebookDesc")));
    answer(TextMessage::FacebookIDAlreadyUsed);
    EXPECT_EQ(CloseBoard(), FacebookIDAlreadyUsed);
    EXPECT_FALSE(network->IsLoggedIn()) << "the account belongs to another player";
    click();
    answer(TextMessage::None);
    EXPECT_TRUE(leftHalf()->GetObject().Find("content/ready/facebook/on")->IsActive());
    EXPECT_TRUE(HasAnyFlag(account.AvailableAuthorizeServices, Facebook));
    const auto note = [&] {
        return leftHalf()->GetObject().Find("content/ready/facebook/note")->Get<ZRText>()->Text();
    };
    EXPECT_THAT(note(), HasSubstr("Ann Berg"));
    for (const bool isSure : {false, true}) {
        EXPECT_TRUE(network->IsLoggedIn());
        click();
        WaitForBoard();
        WaitForScreens();
        EXPECT_EQ(GetShownType(), SignOutOfService) << "the player must confirm it first";
        BoardTest::Tap(isSure ? 0 : 1);
        WaitForBoard();
    }
    EXPECT_FALSE(network->IsLoggedIn());
    EXPECT_FALSE(HasAnyFlag(account.AvailableAuthorizeServices, Facebook));
    EXPECT_EQ(account.PlayerFacebook, "77") << "the account is still linked on the servers";
    EXPECT_EQ(note(), StringExt::Translate("lbl_linked"));
    click();
    EXPECT_TRUE(HasAnyFlag(account.AvailableAuthorizeServices, Facebook));
    EXPECT_TRUE(IsInputFree());
    SocialNetwork::Remove(Facebook);
}

}
