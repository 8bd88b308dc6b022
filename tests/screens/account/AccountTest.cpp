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
        Halves().ShowAccount();
        WaitForScreens();
    }
    ~AccountPageTest() override { HideAll(); }
    Panel& Half() { return *Halves().GetCurrentSubpanel(PanelSide::Right); }
    SubpanelType HalfType() { return dynamic_cast<VillageBuildingSubpanel&>(Half()).SubpanelType(); }
    void Press(std::string_view path) {
        Tap(Half(), "content/ready/" + std::string(path));
        Wait();
        WaitForScreens();
    }
    void Write(std::string_view path, const std::string& text) { Field(path).SetText(text); }
    InputFieldAdapter& Field(std::string_view path) {
        return *Half().GetObject().Find("content/ready/" + std::string(path))->Get<InputFieldAdapter>();
    }
    UIMessageBoardType Read() {
        const UIMessageBoardType shown = Shown();
        if (Boards().CurrentMessage()) BoardTest::Tap(0);
        Wait();
        WaitForScreens();
        return shown;
    }
    template <class T> void Say(TextMessage error) {
        Host->Say<T>([&](auto& answer) {
            if constexpr (requires { answer.Answer; })
                answer.Answer = error;
            else
                answer.Error = error, answer.Mail = "ann@mail.is";
        });
        Wait();
    }
};

TEST_F(AccountPageTest, AMailAddressIsLinked) {
    Press("without_mail/connect");
    Press("send");
    EXPECT_EQ(Read(), AnyFieldEmpty);
    Write("enter/mail", "Ann Mail.is");
    Write("enter/password", "longship");
    Write("enter/again", "Longship");
    Press("send");
    EXPECT_EQ(Read(), WrongEmailFormat);
    Write("enter/mail", "Ann@Mail.is");
    Press("send");
    EXPECT_EQ(Read(), PasswordConfirmFailed);
    EXPECT_THAT(Host->Told(), IsEmpty());
    Write("enter/again", "longship");
    Press("send");
    EXPECT_THAT(Host->Told(), ElementsAre(testing::AllOf(HasSubstr("CmdLinkMailDesc"), Not(HasSubstr("longship")))));
    Say<CmdLinkMailAnswerDesc>(TextMessage::EmailAlreadyRegistered);
    EXPECT_EQ(Read(), EmailAlreadyRegistered);
    EXPECT_EQ(Field("enter/mail").Text(), "Ann@Mail.is") << "what he wrote is still there";
    Press("send");
    Say<CmdLinkMailAnswerDesc>(TextMessage::None);
    EXPECT_EQ(Read(), ConfirmationEmailSended);
    EXPECT_EQ(HalfType(), SubpanelType::ProfileAccount);
    EXPECT_EQ(Half().GetObject().Find("content/ready/with_mail/address/text")->Get<ZRText>()->Text(), "ann@mail.is");
}

TEST_F(AccountPageTest, APasswordIsChangedOrForgotten) {
    Halves().ShowChangePassword(ChangePasswordState::ChangePassword);
    WaitForScreens();
    const auto change = [&](const char* old, TextMessage answer) {
        Write("change/old", old);
        Write("change/new", "drakkar");
        Write("change/again", "drakkar");
        Press("send");
        Say<CmdChangePasswordAnswerDesc>(answer);
        return Read();
    };
    EXPECT_EQ(change("wrong", TextMessage::WrongOldPassword), WrongOldPassword);
    EXPECT_EQ(change("wrong", TextMessage::AlreadyDisconnected), Default) << "it has no board of its own";
    EXPECT_EQ(Field("change/old").Text(), "wrong");
    Press("change/forgot");
    Write("reset/mail", "ann@mail.is");
    Press("send");
    Say<CmdForgotPasswordAnswerDesc>(TextMessage::EmailNotRegistered);
    EXPECT_EQ(Read(), EmailNotRegistered);
    Press("back");
    EXPECT_EQ(Field("change/old").Text(), "");
    EXPECT_EQ(change("longship", TextMessage::None), PasswordChanged);
    EXPECT_EQ(HalfType(), SubpanelType::ProfileAccount);
    EXPECT_EQ(Profile::Instance().AuthenticationSettings.PlayerPassword, "drakkar");
}

TEST_F(AccountPageTest, NobodyDeletesItByMistake) {
    Press("ways/delete");
    ASSERT_EQ(Shown(), DeleteAccount);
    TakePicture("DeleteAccount");
    auto& board = dynamic_cast<ZR_Client::UI::DeleteAccountMessageBoard&>(Board());
    const auto field = board.GetObject().GetBelow<ZRInputField>();
    const auto reasons = board.GetObject().GetAllBelow<ZR_Client::UI::AccountDeletionReasonToggleBehaviour>();
    ASSERT_EQ(reasons.Count(), 3);
    EXPECT_EQ(board.AccountDeletionReason(), AccountDeletionReason::None);
    field->SetText("delete");
    BoardTest::Tap(0);
    EXPECT_THAT(Host->Told(), IsEmpty());
    field->SetText("DELETE");
    reasons[1]->Toggle().SetChecked(true);
    BoardTest::Tap(0);
    Wait();
    EXPECT_THAT(Host->Told(), ElementsAre(HasSubstr("TechnicalDifficulties")));
    EXPECT_FALSE(IsInputFree());
    Host->Say<CmdDeleteAccountAnswerDesc>(
        [](auto& answer) { answer.DisallowReason = DeleteAccountDisallowReason::ClanLeader; });
    Wait();
    EXPECT_EQ(Read(), FailedToDeleteAccountClanLeader);
    EXPECT_TRUE(IsInputFree());

    Press("ways/delete");
    ASSERT_EQ(Shown(), DeleteAccount);
    EXPECT_EQ(field->Text(), "") << "he wrote it for the last time";
    EXPECT_EQ(board.AccountDeletionReason(), AccountDeletionReason::None);
    BoardTest::Tap(0);
    EXPECT_THAT(Host->Told(), IsEmpty());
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

TEST_F(AccountPageTest, AnotherServiceIsLinkedWhereThereIsOne) {
    Halves().ShowSubPanel(PanelSide::Left, SubpanelType::ProfileSocialNetwork);
    WaitForScreens();
    const auto half = [this] { return Halves().GetCurrentSubpanel(PanelSide::Left); };
    EXPECT_FALSE(half()->GetObject().Find("content/ready")->IsActive());
    Subpanels().HideAllPanels();
    WaitForScreens();

    using enum SocialNetwork::AuthorizeType;
    const auto network = base::Make<TestNetwork>();
    SocialNetwork::Install(Facebook, network);
    Halves().ShowSubPanel(PanelSide::Left, SubpanelType::ProfileSocialNetwork);
    WaitForScreens();
    const auto click = [&] {
        Tap(*half(), "content/ready/facebook");
        Frames(3);
    };
    const auto answer = [&](TextMessage error) {
        Host->Say<CmdLinkFacebookAnswerDesc>([&](auto& said) { said.Error = error, said.FacebookID = "77"; });
        Wait();
    };
    auto& account = Profile::Instance().AuthenticationSettings;
    click();
    EXPECT_THAT(Host->Told(), testing::Contains(HasSubstr("CmdLinkFacebookDesc")));
    answer(TextMessage::FacebookIDAlreadyUsed);
    EXPECT_EQ(Read(), FacebookIDAlreadyUsed);
    EXPECT_FALSE(network->IsLoggedIn()) << "it is somebody else's account";
    click();
    answer(TextMessage::None);
    EXPECT_TRUE(half()->GetObject().Find("content/ready/facebook/on")->IsActive());
    EXPECT_TRUE(HasAnyFlag(account.AvailableAuthorizeServices, Facebook));
    const auto note = [&] { return half()->GetObject().Find("content/ready/facebook/note")->Get<ZRText>()->Text(); };
    EXPECT_THAT(note(), HasSubstr("Ann Berg"));
    for (const bool isSure : {false, true}) {
        EXPECT_TRUE(network->IsLoggedIn());
        click();
        Wait();
        WaitForScreens();
        EXPECT_EQ(Shown(), SignOutOfService) << "he is asked first";
        BoardTest::Tap(isSure ? 0 : 1);
        Wait();
    }
    EXPECT_FALSE(network->IsLoggedIn());
    EXPECT_FALSE(HasAnyFlag(account.AvailableAuthorizeServices, Facebook));
    EXPECT_EQ(account.PlayerFacebook, "77") << "the servers still know it";
    EXPECT_EQ(note(), StringExt::Translate("lbl_linked"));
    click();
    EXPECT_TRUE(HasAnyFlag(account.AvailableAuthorizeServices, Facebook));
    EXPECT_TRUE(IsInputFree());
    SocialNetwork::Remove(Facebook);
}

}
