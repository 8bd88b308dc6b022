#pragma once

#include "async/Task.h"
#include "game/data/balance/GeneralSettings.h"
#include "ui/panels/UIBehaviour.h"
#include "ui/texts/TextAdapter.h"
#include "ui/texts/ZRText.h"

/// Buys a fixed amount of silver with gold. The panel sets the amount.
class DiscreteConvertButton final : public UIBehaviourBase {
public:
    void OnInit() override;
    void SetDesc(const ZR_Core::DiscreteConversionDesc& desc);

    /// Asks the player to confirm.
    void OnConvertClick();
    RECORD(DiscreteConvertButton)

private:
    std::string Title() const;

    engine::Handle<ZRText> _title;
    TextAdapter _sourceCount, _targetCount;
    ZR_Core::DiscreteConversionDesc m_desc;
};
