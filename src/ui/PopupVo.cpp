#include "ui/PopupVo.h"

#include <utility>

#include "core/base/QueueNotificationVo.h"
#include "ui/BaseErrorVo.h"

namespace velto::ProductsPanel {

PopupVo::PopupVo(std::unique_ptr<BaseErrorVo> errorVo) : errorVo(std::move(errorVo)) {}

PopupVo::~PopupVo() = default;

}  // namespace velto::ProductsPanel
