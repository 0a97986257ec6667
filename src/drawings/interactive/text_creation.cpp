/*
 * Creates a text object in steps while the user picks points. The first phase fills a record from
 * stored settings and the first pick, inserts the object and keeps it in created; the later phases
 * work on that one object and do nothing without it. Finishing moves it through the remaining
 * points, stores it, settles its leader line and may open its attributes for typing, while
 * cancelling deletes it again.
 */
#include "drawings/interactive/text_creation.h"

#include <algorithm>
#include <memory>

#include "base/messages/message_status.h"
#include "drawings/interactive/handle_point.h"
#include "drawings/interactive/leader_line_handles.h"
#include "drawings/properties/attribute_defaults.h"
#include "drawings/properties/attribute_records.h"
#include "drawings/properties/object_dialogs.h"
#include "drawings/properties/stored_attributes.h"
#include "drawings/selection/selection_info.h"
#include "geometry/vector_math.h"
#include "plana/drawings.h"

namespace {

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

std::unique_ptr<gruiObject_c> created;  // between the first point and the last

// Needs created to be set; finish and cancel test that before they call it.
grclaText_c& text() { return static_cast<grclaText_c&>(*created->GetDrawingObject()); }

// Kinds are compared whole, not bit by bit, although many are powers of two: 48 is neither 16 nor
// 32.
bool isOneOf(int kind, std::initializer_list<int> kinds) { return std::ranges::count(kinds, kind) != 0; }
bool isLevel(int kind) { return isOneOf(kind, {16, 32, 64}); }
bool hasLeaderLine(int kind) { return isOneOf(kind, {1, 32, 256, 8193, 10002}); }

// Independent of hasLeaderLine: 256 is a revision mark with a leader line, 128 one without. Kinds
// found in no list, such as 1, are plain texts.
int categoryOf(int kind) {
    if (isLevel(kind)) return GR_T_LEVEL_MARK;
    if (isOneOf(kind, {128, 256, 512, 1024, 2048, 4096})) return GR_T_REVISION_MARK;
    if (isOneOf(kind, {8192, 8193, 8194})) return GR_T_SYMBOL;
    return isOneOf(kind, {10001, 10002, 10003}) ? GR_T_NOTE : GR_T_TEXT;
}

// The object picked with the point goes before the first selected one. 0 means that there is
// neither, or that it stands for no model object.
int pickedModelObject(const InputItem_c& first) {
    int id = first.m_ObjectId;
    if (const drSelection_t selected = grseSelectionInfo_c().Items(); !id && !selected.empty()) id = selected.front().id;
    return id && plana().GetModelObjectKind(id) ? plana().GetModelObject(id) : 0;
}

bool moveText(const Vector_c& to) {
    const auto handle = gruiHandlePoint_ci::Create(created.get(), gruiTextAloneHandle, 0, text().GetViewId());
    return handle && handle->MoveTo(to);
}

bool begin(int kind, int view, const std::vector<InputItem_c>& inputs) {
    created.reset();
    const Vector_c first = inputs.front().m_Point;
    std::unique_ptr<grclaText_c> made = plana().GetText(0, view);
    if (!made) return false;
    drText_s& record = made->Fields();
    record.category = categoryOf(kind);
    record.model = pickedModelObject(inputs.front());  // notes say what it is
    gr_stored_attributes_to_record(GR_O_TEXT, record.category, "", record);
    // Set a second time because the stored settings are loaded into the same record, and they are
    // looked up by the category set above.
    record.category = categoryOf(kind);
    record.kind = kind;
    record.view = view;
    record.associated = record.model ? plana().GetDrawingObjectOf(record.model, view) : 0;
    record.position = record.first = record.second = record.third = first;
    if (inputs.size() > 2) record.second = inputs[1].m_Point;
    if (double level = 0, second = 0; isLevel(kind)) {
        // Failing here leaves created empty and nothing inserted, so a later finish or cancel just
        // returns false.
        if (!plana().GetLevelValues(first, inputs.front().m_ObjectId, view, level, second)) return false;
        made->SetLevel(level, second);
    }
    // Has to come before Insert, since text() reaches the object through created.
    created = gruiHasLeaderLineContainer_ci::CreateUninitialised(std::move(made));
    return text().Insert();
}

// Nobody wants the word with which the settings begin. Who has set another one gets that.
void askForText(const drText_s& made) {
    const auto usual = std::make_unique<gr_text_at_t>();
    if (made.category != GR_T_TEXT || !gr_set_defaults("text_dial", usual.get()) || made.text != usual->text_io) return;
    grseClearSelectionEx(false);
    grseSelectObjectById(made.id);
    gr_display_object_attr_on_double_click(made.id, 0, GR_O_TEXT, 0, 0);
    msgShowPrompt("drawing", "type_the_new_text");
}

bool finish(const std::vector<InputItem_c>& inputs) {
    if (!created) return false;
    // The first input was already used by begin. The others are applied in turn, so the text ends
    // at the last one.
    for (size_t i = 1; i < inputs.size(); ++i) moveText(inputs[i].m_Point);
    const bool isStored = text().Modify();
    if (hasLeaderLine(text().GetKind())) {
        text().GetLeaderLineContainer().Prepare();
        // One point, or points no more than 0.01 apart, count as no place chosen, and FreePlace
        // gets the text instead.
        const bool hasPlace = inputs.size() > 1 && geometry::Distance(inputs.front().m_Point, inputs.back().m_Point) > 0.01;
        if (hasPlace)
            text().Modify();  // it follows what its leader line points to
        else
            plana().FreePlace(true, {{text().GetId(), 0, GR_O_TEXT}});
    }
    plana().Update();
    // Copied, because the object goes with created while askForText still needs its id, category
    // and text.
    const drText_s made = text().Fields();
    created.reset();
    if (isStored) askForText(made);
    return isStored;
}

bool cancel() {
    if (!created) return false;
    // The object was inserted by begin, so it has to be deleted from the drawing before it is let
    // go.
    const bool isDeleted = text().Delete();
    plana().Update();
    created.reset();
    return isDeleted;
}

}  // namespace

bool gr_create_text_with_leaderline(int kind, int phase, int view, const std::vector<InputItem_c>& inputs) {
    enum { BEGIN, FINISH, CANCEL };
    if (phase == CANCEL) return cancel();
    if (phase == FINISH) return finish(inputs);
    // begin reads the first input, so an empty list is refused here. finish manages without any.
    return phase == BEGIN && !inputs.empty() && begin(kind, view, inputs);
}
