/*
 * Fetches an advert's description, picture and sound from the service, and plays them on a copy of
 * the AdvertScreen template. Load reports its outcome with EventLoaded or EventFailedToLoad; after
 * that, Show can open the screen, whose end OnEnded translates into the reward and closing events.
 */
#include "services/adverts/RewardedAd.h"

#include "app/profile/Profile.h"
#include "app/texts/TextManager.h"
#include "base/Errors.h"
#include "base/RecordJson.h"
#include "engine/assets/Texture.h"
#include "engine/resources/Resources.h"
#include "engine/template/Instantiate.h"
#include "services/support/ExternalServices.h"

using Duskel::Async::Task;

/// Throws IOException if the download fails.
static Task<base::Bytes> FetchAsync(std::string path) {
    auto request = base::HttpRequest::Get(std::move(path));
    request.Timeout = std::chrono::seconds(8); // the player has to wait for it
    base::HttpResponse answer = co_await ExternalServices::RequestAsync("adverts", std::move(request));
    // Error is checked first; an answer that did arrive must also have the code 200.
    if (!answer.Error.empty()) throw base::IOException(answer.Error);
    if (answer.Code != 200) throw base::IOException("The answer is " + base::ToText(answer.Code) + ".");
    co_return std::move(answer.Body);
}

Task<> RewardedAd::LoadAllAsync() {
    const base::Bytes answer = co_await FetchAsync("next?unit=" + m_unitId);
    const auto advert = base::FromJson<Advert>(base::AsText(answer));
    const Task<base::Bytes> picture = FetchAsync(advert.Picture), sound = FetchAsync(advert.Sound);
    m_sound = base::Make<engine::AudioClip>(co_await sound);
    const auto* texts = advert.Languages.Find(BX::Core::Engine::TextManager::Instance().CurrentLanguage());
    // If there are no texts in the player's language, the English ones are used.
    m_texts = texts ? *texts : advert.Languages["english"];
    // Set last, because IsLoaded only checks the picture: if any earlier step throws, the advert
    // doesn't count as loaded.
    m_picture = base::Make<engine::Sprite>(base::Make<engine::Texture>(engine::Picture::FromFile(co_await picture)));
}

Duskel::Async::FireAndForget RewardedAd::Load() {
    std::string error;
    try {
        co_await LoadAllAsync();
    } catch (const base::Exception& failure) { // external data can be invalid in any way
        error = failure.Message();
    }
    // The events are raised outside the try block, so an exception from a handler isn't taken for
    // a failed download.
    if (error.empty())
        EventLoaded.SafeInvoke();
    else
        EventFailedToLoad.SafeInvoke(error);
}

void RewardedAd::Show() {
    const auto screen = engine::Resources::Load<AdvertScreen>(AdvertScreen::Template);
    if (!screen) return EventFailedToShow.SafeInvoke("The advert's screen is missing.");
    const auto& settings = Profile::Instance().SoundSettings;
    AdvertScreen& copy = engine::Instantiate(*screen);
    copy.EventEnded += Method<&RewardedAd::OnEnded>(this);
    // A muted advert still runs for its full time, with volume 0.
    copy.Show(m_texts, m_picture, m_sound, settings.SoundEnabled && !IsMuted ? settings.SoundVolume : 0);
}

void RewardedAd::OnEnded(bool isSeen) {
    // The reward must be raised before the closing: ShowAsync takes the first event as the result,
    // so the reverse order would lose the reward.
    if (isSeen) EventRewardEarned.SafeInvoke();
    EventClosed.SafeInvoke();
}
