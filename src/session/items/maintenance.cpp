/*
 * Asks the server to sort the bag, which is refused while an item move is pending, and passes on
 * the player's answer to a maintenance question.
 */
#include "session/items/maintenance.h"

#include "session/items/items.h"
#include "session/session.h"

namespace ZoMobile {

bool MaintenanceFamily::RequestInventoryArrange() {
    constexpr std::uint8_t Arrange = 2;
    return link_.MayPlay() && !link_.Session().Items().Inventory().MovePending() &&
           link_.Send(WizItemMove, Arrange);
}

void MaintenanceFamily::AnswerInventoryMaintenance(std::uint8_t answer) {
    constexpr std::uint8_t InvMaintenanceVarlock = 0xB6;
    if (link_.MayPlay()) link_.Send(Varlock, InvMaintenanceVarlock, answer);
}

}  // namespace ZoMobile
