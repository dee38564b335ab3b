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

void QZMGlobalCommonUtils::setConflictingProcessList(const std::vector<std::string>& first,
                                                     const std::vector<std::string>& second,
                                                     BaseErrorVo* error) {
  error->errorDescList.emplace_back();
  for (const auto* names : {&first, &second}) {
    for (const std::string& name : *names) {
      error->errorDescList.push_back({.valueParameter = BaseErrorVo::createDescriptionParamer(
                                          " " + name, descriptionParameter::TEXT),
                                      .prefixParameter = BaseErrorVo::createDescriptionParamer(
                                          "Hyphen", descriptionParameter::ZSTR)});
    }
  }
}

}  // namespace velto::ProductsPanel
