#pragma once

#include "engine/ui/Image.h"
#include "ui/panels/Panel.h"
#include "ui/texts/ZRText.h"

#include <optional>

/// Warns of a slow connection to the battle's host, until the connection has been good for a while.
class PingBehaviour final : public UIBehaviourBase {
public:
    /// Normal: the ping is green again, but the display is still shown.
    INNER_ENUM(ConnectionState, int32_t, Good, Normal, Bad)

    void OnInit() override;
    void Tick() override;
    /// In milliseconds; 0 while it isn't measured.
    static int32_t PingValue();
    engine::Color PingColor() const { return ColorOf(PingValue()); }
    void SetActive(bool isActive);
    void UpdateIndicator();
    RECORD(PingBehaviour)

private:
    static constexpr float m_updateTime = 1000; // milliseconds

    engine::Color ColorOf(int32_t ping) const;
    void UpdateState(bool isGreen, bool isRed, double now);

    engine::Handle<ZRText> m_badConnectionLabel, m_pingLabel;
    engine::Color m_greenPingColor{0, 1, 0, 1}, m_yellowPingColor{1, 235.0f / 255, 4.0f / 255, 1},
        m_redPingColor{1, 0, 0, 1};
    engine::Handle<engine::Image> m_greenPingIndicator, m_yellowPingIndicator, m_redPingIndicator;
    int32_t m_yellowPingBounce = 50, m_redPingBounce = 120; // milliseconds at which the ping changes its colour
    int32_t m_desapearTime = 8;                             // seconds of green pings that hide the display

    bool m_isActive = false;
    std::string m_pingLabelText;
    ConnectionState m_state{};
    // In seconds since the start of the program.
    std::optional<double> m_lastUpdate;
    double m_greenSince = 0;
};
