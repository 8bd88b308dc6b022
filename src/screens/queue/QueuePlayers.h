#pragma once

#include "client/avatars/UIAvatar.h"
#include "game/battle/queue/QueueClient.h"
#include "ui/panels/UIBehaviour.h"
#include "ui/texts/FontReplacementSettings.h"
#include "ui/texts/ZRText.h"

/// A player in the queue. For hidden players, shows only whether they are ready.
class QueuePlayerConatiner final : public UIBehaviourBase {
public:
    using Client = ZR_Core::QueueClient;
    /// The shown player.
    std::optional<Client> QueueClient;

    void Show(const Client& client);
    /// Shows a player of the tutorial's battle.
    void ShowTutorial(const Client& client);
    void Hide() { GetObject().SetActive(false); }

    void SetName(const Client& client);
    void SetAvatar(const Client& client);
    /// Uses the village's data for the local player, which is more recent than the lobby's.
    void RefreshFieldsForLocalPlayer();

    void SetPlayerReady(bool isReady);
    void HideReadyStatus();
    void ShowRings();

    static bool IsLocalPlayer(const Client& client);
    RECORD(QueuePlayerConatiner)

private:
    using Part = engine::Handle<engine::SceneObject>;
    void WriteStats(const Client& client);
    void WriteName(const ZR_Core::PlayerDesc& player);

    engine::Handle<ZRText> m_name, m_clan, m_scores, m_might;
    engine::Handle<UIAvatar> m_avatar;
    engine::Handle<engine::Image> m_ready, m_notReady;
    engine::Handle<engine::Image> m_localPlayerBackground, m_ringIcon;
    Part m_playerTypeGroup, m_playerTypeBot;
    BXList<Part> m_nonHiddenPlayerDummies, m_hiddenPlayerDummies;
    Part _valorDummy; // optional
    base::Ref<FontReplacementSettings> _premiumFontReplacementSettings;
};

/// A team in the queue. The template contains a fixed number of rows.
class QueueTeamContainer final : public UIBehaviourBase {
public:
    using QueueClient = ZR_Core::QueueClient;

    /// Shows the players that fit into the rows. Other rows stay unchanged.
    void Show(const BXList<QueueClient>& clients, bool areReady);
    /// Shows one player without the ready status.
    void ShowPlayer(const QueueClient& client);
    void Hide();
    bool ContainsPlayer(const QueueClient& client) const { return FindRow(client); }
    /// Throws Exception if the player isn't in the team.
    void SetPlayerReady(const QueueClient& client, bool isReady);
    /// `winChance` is a percentage.
    void ShowMoreInfoAfterTeamsReady(int32_t winChance);
    RECORD(QueueTeamContainer)

private:
    QueuePlayerConatiner* FindRow(const QueueClient& client) const;

    BXList<engine::Handle<QueuePlayerConatiner>> m_players;
    engine::Handle<ZRText> m_winChance;
};
