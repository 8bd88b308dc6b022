/*
 * Plays one configured sound at a time on an audio source borrowed from SoundManager. Play chooses
 * a name, gets a controller and subscribes to it. Whether the sound is stopped, ends by itself or
 * fades out, the path leads to Stop, which lets go of the controller and raises EventStopPlaying.
 * PlayQueued chains items through that event. Items with several names share one play history, so
 * that variants rotate across objects.
 */
#include "app/sound/SoundItem.h"

#include "app/sound/SoundManager.h"
#include "app/texts/TextManager.h"
#include "base/Describe.h"
#include "core/utils/RandomUtils.h"

using BX::Core::RandomUtils;

DESCRIBE(SoundItem, m_soundName, m_soundLevel, m_probabilityPlaySound, m_listSoundNames)
DESCRIBE(SoundItemLocalized::LanguageEntry, Language, SoundName)
DESCRIBE(SoundItemLocalized, Base<SoundItem>, _languageEntries)

SoundItem::SoundItem(const SoundItem& other) { *this = other; }
// A sound that this item is playing goes on, and its subscribers stay, as neither belongs to the
// configuration.
SoundItem& SoundItem::operator=(const SoundItem& other) {
    m_soundName = other.m_soundName;
    m_soundLevel = other.m_soundLevel;
    m_probabilityPlaySound = other.m_probabilityPlaySound;
    // Reuses the list: weapons copy an item with each hit, and that must not allocate.
    m_listSoundNames.resize(other.m_listSoundNames.size());
    std::ranges::copy(other.m_listSoundNames, m_listSoundNames.begin());
    return *this;
}

void SoundItem::Play(engine::Handle<engine::Object> item, engine::Handle<engine::SceneObject> transform,
                     bool followTransform) {
    Stop();
    // The old sound has already been stopped, so a skipped play leaves silence. The name is chosen
    // only after this, so a skipped play doesn't enter the history of the variants. With a
    // probability of 0.25, a draw of 0.4 is skipped.
    if (RandomUtils::GetRandomNumber(0.0f, 1.0f) > m_probabilityPlaySound) return;
    m_audioSourceController = SoundManager::Instance().PlayAudioClip(m_soundLevel, GetSoundName(), std::move(transform),
                                                                     followTransform, std::move(item));
    if (!m_audioSourceController) return;
    m_subscriptions.Add(m_audioSourceController->EventFadeFinished, Method<&SoundItem::OnFadeFinished>(this));
    m_subscriptions.Add(m_audioSourceController->EventFinishedPlaying, Method<&SoundItem::Stop>(this));
}

void SoundItem::OnFadeFinished() {
    if (m_stopOnFadeFinished) Stop();
}

void SoundItem::TryPlay(engine::Handle<engine::Object> item, engine::Handle<engine::SceneObject> transform,
                        bool followTransform) {
    const bool hasName = !m_listSoundNames.empty() || !m_soundName.empty();
    if (hasName && SoundManager::Inited()) Play(std::move(item), std::move(transform), followTransform);
}

void SoundItem::PlayWithFade(engine::Handle<engine::Object> item, engine::Handle<engine::SceneObject> transform,
                             bool followTransform, float fadeLength, float startVolume, float finishVolume) {
    Play(std::move(item), std::move(transform), followTransform);
    Fade(fadeLength, startVolume, finishVolume);
}

// If itemPrev isn't playing, its Stop raises no event, so this waits until it has played and
// stopped. A Stop of this item cancels the wait.
void SoundItem::PlayQueued(SoundItem& itemPrev) {
    m_previousItem.Clear();
    m_previousItem.Add(itemPrev.EventStopPlaying, [this] { Play(); }); // Play also ends this subscription
}

void SoundItem::Fade(float fadeLength, float startVolume, float finishVolume) {
    if (m_audioSourceController)
        m_audioSourceController->Fade(AudioSourceController::FadeSettings{fadeLength, startVolume, finishVolume});
}

void SoundItem::Stop() {
    m_previousItem.Clear();
    if (!m_audioSourceController) return;
    // The controller goes back to its pool, so a subscription left on it would let another item's
    // sound stop this one.
    m_subscriptions.Clear();
    std::exchange(m_audioSourceController, nullptr)->Stop();
    m_stopOnFadeFinished = false;
    EventStopPlaying.SafeInvoke();
}

void SoundItem::StopWithFade(float fadeLength, float startVolume, float finishVolume) {
    if (!m_audioSourceController) return;
    if (m_audioSourceController->AudioSource()->Time() == 0) return Stop(); // it hasn't been audible yet
    // OnFadeFinished turns the end of the fade into a Stop, which also resets this flag.
    m_stopOnFadeFinished = true;
    Fade(fadeLength, startVolume, finishVolume);
}

/// Returns a random sound from the half that was played least recently, by any object.
static const std::string& ChooseVariant(const BXList<std::string>& names) {
    static std::unordered_map<std::string, int64_t> lastPlays; // higher numbers are later
    static int64_t playCount = 0;
    // Static to avoid allocations: characters make sounds in each frame.
    static std::vector<std::pair<int64_t, const std::string*>> byAge;
    byAge.clear();
    for (const std::string& name : names) byAge.emplace_back(lastPlays[name], &name);
    std::ranges::sort(byAge);
    // Names that were never played count as 0 and come first. Last plays of 7, 0, 5 and 9 sort to
    // 0, 5, 7, 9, and 4 / 2 = 2 leaves the choice between the first two. For a single name 1 / 2
    // is 0, hence the max. The upper bound has to be exclusive.
    const std::string& chosen = *byAge[RandomUtils::GetRandomNumber(0, std::max(names.Count() / 2, 1))].second;
    lastPlays[chosen] = ++playCount;
    return chosen;
}

const std::string& SoundItem::GetSoundName() {
    return m_listSoundNames.empty() ? m_soundName : ChooseVariant(m_listSoundNames);
}

const std::string& SoundItemLocalized::GetSoundName() {
    const std::string& language = BX::Core::Engine::TextManager::Instance().CurrentLanguage();
    const auto entry = std::ranges::find(_languageEntries, language, &LanguageEntry::Language);
    return entry == _languageEntries.end() || entry->SoundName.empty() ? SoundItem::GetSoundName() : entry->SoundName;
}
