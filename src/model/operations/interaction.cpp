/*
 * Ends waiting input in three widening steps: emptying the pick buffers, then also committing the
 * model's changes, then also clearing the pick description, resetting the interaction and
 * notifying of the interrupt.
 */
#include "model/operations/interaction.h"

#include "corpa/model/model.h"
#include "openapi/drawings/drawing_picker.h"
#include "openapi/interaction/picked_input.h"
#include "view/manipulation/notices.h"
#include "view/windows/interaction.h"

int ResetInteractiveState() {
    glClearPickDescription();
    glResetInteraction();
    dmNotifyInterrupt();
    return EndDotNetPickRequests();
}

int EndDotNetPickRequests() {
    cmdResetPickerBuffers();
    model::Model_i::Get()->CommitChanges();
    return 1;
}

void cmdResetPickerBuffers() {
    ClearPickedIdentifiers();
    ClearPickedPoints();
    dotGrPickerClearPoints();
}
