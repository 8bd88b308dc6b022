#include "screens/clans/ClanBaseView.h"

#include "base/Describe.h"
#include "client/clans/ClanUtils.h"
#include "ui/panels/PanelExtentions.h"

DESCRIBE(ClanBaseView, Base<UIBehaviourBase>)

void ClanPanelUtils::HandleClanRequest(Panel& panel, Duskel::Async::Task<> request, Handler<> done,
                                       Handler<> onClosed) {
    const auto proceed = [onClosed, token = panel.Token()] { // the board may outlive the panel
        if (!token.IsCancellationRequested()) onClosed.SafeInvoke();
    };
    PanelExtentions::ProcessTaskAsync(panel, ClanUtils::TryClanRequest(std::move(request), proceed),
                                      [done](bool isDone) {
                                          if (isDone) done.SafeInvoke();
                                      });
}

void ClanPanelUtils::Load(Panel& panel, const std::function<Duskel::Async::Task<>(base::CancellationToken)>& load,
                          Handler<> done) {
    HandleClanRequest(panel, load(panel.Token()), std::move(done));
}

void ClanBaseView::Show() {
    HideVisible();
    GetObject().SetActive(true);
    m_isVisible = true;
}

void ClanBaseView::Hide() {
    m_shownSubscriptions.Clear();
    m_isVisible = false;
    GetObject().SetActive(false);
}

void ClanBaseView::Bind(NotifyPropertyChanged& model, std::vector<Part> parts) {
    for (const Part& part : parts) part.Draw();
    m_shownSubscriptions.Add(model.PropertyChanged, [parts = std::move(parts)](auto&, std::string_view property) {
        for (const Part& part : parts)
            if (part.Property == property) part.Draw();
    });
}
