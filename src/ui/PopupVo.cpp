#include "ui/PopupVo.h"

#include <utility>

#include "core/base/QueueNotificationVo.h"
#include "ui/BaseErrorVo.h"

namespace velto::ProductsPanel {

PopupVo::PopupVo(std::unique_ptr<BaseErrorVo> errorVo, bool isModal, bool showIcon,
                 std::string alertIconType)
    : isModal(isModal),
      showIcon(showIcon),
      alertIconType(std::move(alertIconType)),
      errorVo(std::move(errorVo)) {}

PopupVo::~PopupVo() = default;

}  // namespace velto::ProductsPanel
