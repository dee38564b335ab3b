#include "ui/BaseErrorVo.h"

#include <utility>

#include "core/base/ManagerServices.h"
#include "localisation/AppsPanelUIStrings.h"

namespace velto::ProductsPanel {

BaseErrorVo::BaseErrorVo() : BaseErrorVo("Common/goSupportLink") {}

BaseErrorVo::BaseErrorVo(const std::string& supportLinkID)
    : customerSupportLink(
          managerServices().getLocalizedString(AppsPanelUIStrings::KEY_PREFIX + supportLinkID)) {}

void BaseErrorVo::resetVO() {
  errTitleParameters.clear();
  errDescParameters.clear();
  errTitle.clear();
  errDesc.clear();
  hideInlineButton = false;
  learnMoreType = LearnMore::ERROR_DIALOG;
}

descriptionParameter BaseErrorVo::createDescriptionParamer(std::string text,
                                                           descriptionParameter::textType type) {
  return {std::move(text), type};
}

}  // namespace velto::ProductsPanel
