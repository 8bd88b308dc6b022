/*
 * Runs clan requests for a panel and gives the clan views their common way to appear, disappear
 * and redraw. The bool that TryClanRequest yields decides whether onDone runs. Views keep their
 * model subscriptions from Show until Hide, so Bind belongs after Show, which drops the earlier
 * ones of a visible view.
 */
#include "screens/clans/ClanBaseView.h"

#include "base/Describe.h"
#include "client/clans/ClanUtils.h"
#include "ui/panels/PanelExtentions.h"

DESCRIBE(ClanBaseView, Base<UIBehaviourBase>)

void ClanPanelUtils::HandleClanRequest(Panel& panel, Duskel::Async::Task<> request, Handler<> onDone,
                                       Handler<> onClosed) {
    const auto onBoardClosed = [onClosed, token = panel.Token()] { // the board may outlive the panel
        if (!token.IsCancellationRequested()) onClosed.SafeInvoke();
    };
    PanelExtentions::ProcessTaskAsync(panel, ClanUtils::TryClanRequest(std::move(request), onBoardClosed),
                                      [onDone](bool isDone) {
                                          if (isDone) onDone.SafeInvoke();
                                      });
}

void ClanPanelUtils::Load(Panel& panel, const std::function<Duskel::Async::Task<>(base::CancellationToken)>& load,
                          Handler<> onDone) {
    HandleClanRequest(panel, load(panel.Token()), std::move(onDone));
}

void ClanBaseView::Show() {
    HideVisible(); // ends the subscriptions of the previous Show
    GetObject().SetActive(true);
    m_isVisible = true;
}

void ClanBaseView::Hide() {
    m_shownSubscriptions.Clear();
    m_isVisible = false;
    GetObject().SetActive(false);
}

// The first drawing comes before the subscription because the list is moved into it. Afterwards a
// change of "Name" redraws just the parts registered under "Name".
void ClanBaseView::Bind(NotifyPropertyChanged& model, std::vector<Part> parts) {
    for (const Part& part : parts) part.Draw();
    m_shownSubscriptions.Add(model.PropertyChanged, [parts = std::move(parts)](auto&, std::string_view property) {
        for (const Part& part : parts)
            if (part.Property == property) part.Draw();
    });
}
