#pragma once

#include "screens/options/ChoicesSubpanel.h"

/// The language of the game. Changing it restarts the game.
class LanguageOptionsSubpanel final : public ChoicesSubpanel {
    RECORD(LanguageOptionsSubpanel)

private:
    BXList<int32_t> GetChoices() const override;
    void InitItem(ChoiceItem& item) const override;
    void UpdateItem(ChoiceItem& item) const override;
    void Choose(int32_t value) override;
    void OnItemClick(ChoiceItem& item) override { Choose(item.Value); }
};
