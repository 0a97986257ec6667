/*
 * Gives an object the next number of the attribute that the sequencer dialog names. If it has a
 * number already, the object is remembered, the dialog asks, and the call returns; the answer
 * comes later as a separate call that overwrites the number.
 */
#include "model/operations/sequences.h"

#include <algorithm>
#include <utility>

#include "base/model_library.h"
#include "dialogs/model/sequencer_dialog.h"

namespace {
int objectInQuestion = 0;
}

int NumberObjectInSequence(int object) {
    std::string attribute;
    int highest = 0, previous = 0;
    if (!diaSequencerGetAttribute(attribute, highest)) return 0;
    // A missing attribute and a value of 0 both count as not numbered.
    if (!models().GetAttribute(object, attribute, previous) || !previous) return AssignSequenceNumber(object, attribute, false);
    objectInQuestion = object;
    diaSequencerShowOverrideConfirm();
    diaSequencerSetMaxNumber(highest);
    return 0;
}

int OverrideSequenceNumber() {
    std::string attribute;
    int highest = 0;
    // Taken out at once, so that a second answer finds 0 and changes nothing.
    const int object = std::exchange(objectInQuestion, 0);
    return object && diaSequencerGetAttribute(attribute, highest) && AssignSequenceNumber(object, attribute, true);
}

int AssignSequenceNumber(int object, const std::string& attribute, bool override) {
    // Has to be asked before the number is set, since afterwards the highest is no longer 0.
    const bool isFirst = models().GetHighestSequenceNumber(attribute) == 0;
    const int number = std::max(models().GetNextSequenceNumber(attribute, object), 1);
    if (!models().SetSequenceNumber({attribute, object, number}, override)) return 0;
    diaSequencerSetMaxNumber(models().GetHighestSequenceNumber(attribute));
    if (isFirst) diaSequencerFillAttributeList();
    return 1;
}
