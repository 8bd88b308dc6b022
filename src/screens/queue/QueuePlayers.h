#pragma once

#include "client/avatars/UIAvatar.h"
#include "game/battle/queue/QueueClient.h"
#include "ui/panels/UIBehaviour.h"
#include "ui/texts/FontReplacementSettings.h"
#include "ui/texts/ZRText.h"

/// Somebody who is about to fight. Of who hides nothing is told but whether he is ready.
class QueuePlayerConatiner final : public UIBehaviourBase {
public:
    using Client = ZR_Core::QueueClient;
    /// Whom it shows.
    std::optional<Client> QueueClient;

    void Show(const Client& client);
    /// The same for a battle that the tutorial has staged.
    void ShowTutorial(const Client& client);
    void Hide() { GetObject().SetActive(false); }

    void SetName(const Client& client);
    void SetAvatar(const Client& client);
    /// The village knows him better than the lobby.
    void RefreshFieldsForLocalPlayer();

    void SetPlayerReady(bool isReady);
    void HideReadyStatus();
    void ShowRings();

    static bool IsLocalPlayer(const Client& client);
    RECORD(QueuePlayerConatiner)

private:
    using Part = engine::Handle<engine::SceneObject>;
    void WriteFigures(const Client& client);
    void WriteName(const ZR_Core::PlayerDesc& player);

    engine::Handle<ZRText> m_name, m_clan, m_scores, m_might;
    engine::Handle<UIAvatar> m_avatar;
    engine::Handle<engine::Image> m_ready, m_notReady;
    engine::Handle<engine::Image> m_localPlayerBackground, m_ringIcon;
    Part m_playerTypeGroup, m_playerTypeBot;
    BXList<Part> m_nonHiddenPlayerDummies, m_hiddenPlayerDummies;
    Part _valorDummy; // or none
    base::Ref<FontReplacementSettings> _premiumFontReplacementSettings;
};

/// A team of them, in rows that its template has.
class QueueTeamContainer final : public UIBehaviourBase {
public:
    using QueueClient = ZR_Core::QueueClient;

    /// The first for whom there are rows. The other rows stay as they are.
    void Show(const BXList<QueueClient>& clients, bool areReady);
    /// Him alone, without a word on whether he is ready.
    void ShowPlayer(const QueueClient& client);
    void Hide();
    bool ContainsPlayer(const QueueClient& client) const { return FindRow(client); }
    /// Throws Exception for somebody who isn't there.
    void SetPlayerReady(const QueueClient& client, bool isReady);
    /// The chance is in whole percent.
    void ShowMoreInfoAfterTeamsReady(int32_t winChance);
    RECORD(QueueTeamContainer)

private:
    QueuePlayerConatiner* FindRow(const QueueClient& client) const;

    BXList<engine::Handle<QueuePlayerConatiner>> m_players;
    engine::Handle<ZRText> m_winChance;
};
