/*
 * Turns the present numbers of the selected objects into preliminary marks, or clears the numbers.
 * Marks are given at once where the parts are numbered; otherwise the same work waits behind a
 * numbering check and commits its own change.
 */
#include "model/operations/number_marks.h"

#include <string>

#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "model/numbering/numbering_check.h"
#include "model/operations/selected_objects.h"
#include "plana/drawings.h"

namespace {

int giveMarks(const Ids_t& objects) {
    if (objects.empty()) return 0;
    msgShowByMode("message", "processing_prelim_marks", msgPrompt);
    int given = 0, shown = 0;
    size_t done = 0;
    for (const int id : objects) {
        given += models().GivePreliminaryMark(id);
        // Whole steps of five, rounded up, so a long selection writes at most twenty times. With 3
        // objects the first gives (20 + 2) / 3 = 7, thus 35, then come 70 and 100.
        const int percent = static_cast<int>((++done * 20 + objects.size() - 1) / objects.size()) * 5;
        if (percent > shown) msgShowPercentCompleted(shown = percent);
    }
    msgShowByMode("message", "prelim_marks_done", msgPrompt);
    msgClearInfo();
    return given;
}

}  // namespace

int e3PrelimMarkSelected(const char*) {
    Ids_t objects = mopOpenComponents(mopGetSelectedObjects()), parts;
    const auto isOf = [](int type) { return [type](int id) { return models().dbGetObjectType(id) == type; }; };
    std::erase_if(objects, [&](int id) { return !isOf(DB_PART)(id) && !isOf(DB_SURFACING)(id); });
    std::ranges::copy_if(objects, std::back_inserter(parts), isOf(DB_PART));
    // Surfacing has no say in this: with nothing but surfacing selected the marks are given
    // straight away.
    if (parts.empty() || models().AreNumbered(parts)) return giveMarks(objects);
    if (numCheckNumberingBeforeDrawing(1, 0))
        drawings::Drawings_i::Get()->RunAfterNumbering([objects] {
            giveMarks(objects);
            // By now the command may have returned, so its caller can't complete this change.
            models().CommitChanges();
        });
    return 0;
}

int e3UnnumberSelectedParts(const char* kinds) {
    const std::string_view named = kinds ? kinds : "";
    Ids_t objects = models().ChooseForNumbering(mopGetSelectedObjects(), true);
    std::erase_if(objects, [&](int id) {
        const int type = models().dbGetObjectType(id);
        // What is neither an assembly nor a rebar counts as a part; "part ass" thus spares the
        // rebars.
        return !named.empty() && named.find(type == DB_ASSEMBLY ? "ass" : type == DB_REBAR ? "rebar" : "part") == named.npos;
    });
    if (!models().ClearNumbers(objects)) return 0;
    msgShowMessage1Dialog("numbering", "cleared_selected_numbering", "", msgMessage);
    return 1;
}
