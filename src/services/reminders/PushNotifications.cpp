/*
 * Registers for remote messages and chooses the news topic that fits the language. Both
 * registrations do nothing until the first tutorial battle is finished, and they are not repeated
 * from here when it is, so they have to be called again afterwards. Topics are also updated when
 * the language changes.
 */
#include "services/reminders/PushNotifications.h"

#include "app/profile/Profile.h"
#include "app/texts/TextManager.h"
#include "services/reminders/FirebaseMessaging.h"
#include "services/reminders/IReminderVillage.h"
#include "village/session/TutorialController.h"
#include "village/session/VillageSessionBase.h"

void PushNotifications::Init() {
    m_subscriptions.Add(BX::Core::Engine::TextManager::EventLanguageChanged,
                        [this](const std::string&) { RegisterLanguageTopics(); });
}

bool PushNotifications::ShouldReceiveNotifications() const {
    using ZR_Client::Notifications::IReminderVillage;
    const auto village = BX::Core::SingletonManual<IReminderVillage>::Instance();
    // Also false while no village exists.
    return village && village->Village().TutorialController->IsFirstTutorialBattleFinished();
}

void PushNotifications::RegisterRemoteNotification() {
    if (ShouldReceiveNotifications())
        ZRFirebaseMessaging::RegisterNotifications(Method<&PushNotifications::TokenReceived>(this));
}

void PushNotifications::RegisterLanguageTopics() {
    if (!ShouldReceiveNotifications()) return;
    const bool isRussian = BX::Core::Engine::TextManager::Instance().CurrentLanguage() == "russian";
    // Both topics are set each time, so a change of language switches one off as the other goes
    // on. Any language except "russian" gets the English news.
    ZRFirebaseMessaging::RegisterTopic("NewsRussian", isRussian);
    ZRFirebaseMessaging::RegisterTopic("NewsEnglish", !isRussian);
}

void PushNotifications::TokenReceived(const std::string& token) {
    // Listeners get the token before the settings below are updated and saved.
    EventPushTokenRecieved.SafeInvoke(token);
    auto& settings = Profile::Instance().AuthenticationSettings;
    settings.SentNotificationRequest = true;
    settings.AcceptNotifications = ZRFirebaseMessaging::AreNotificationsAccepted();
    Profile::Instance().SaveAuthenticationSettings();
}
