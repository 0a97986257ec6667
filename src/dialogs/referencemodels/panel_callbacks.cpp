// What the reference-model panel hears of the system. Whoever registers again takes the place of the one before.

#include <map>
#include <sstream>
#include <string_view>

#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "corpa/objects/co_reference.h"
#include "dialogs/object/dialog_dispatch.h"
#include "dialogs/referencemodels/insertion_point.h"
#include "dialogs/referencemodels/reference_dialog.h"
#include "dialogs/referencemodels/reference_model_services.h"
#include "model/operations/hide_objects.h"
#include "plana/drawings.h"
#include "shell/lifecycle/exit_program.h"
#include "shell/lifecycle/open_steps.h"
#include "view/selection/model_selection.h"

namespace {

// Codes that applicationState receives. The enum is unscoped so that call can hand it to a
// function that takes an int.
enum State_e { DrawingEditorOpen = 0, ModelInUse = 1 };

// An empty member means that nobody listens. RegisterCallbacks fills the struct by position, and
// the first four members have one type: a changed order would still compile but mix up the events.
struct Callbacks_s {
    std::function<void()> modelChanged, modelLoaded, unitSettingsChanged, attributesChanged;
    std::function<void(int id, int code)> representationChanged;
    std::function<void(std::vector<int>)> selectionChanged;
    std::function<void(int)> propertiesRequested, applicationState;
};
Callbacks_s callbacks;
// Kept apart from the struct, as it has its own setter and a new RegisterCallbacks must not drop
// it.
std::function<void(double, double, double)> insertionPoint;

void call(const auto& callback, auto... values) {
    // The copy keeps the function alive while it runs, even when it unregisters and so empties the
    // original. An empty callback is passed over.
    if (const auto kept = callback) kept(values...);  // it may register others
}

// Reference models as they were at the last commit: their own values, and the attributes that the user gave them.
struct Seen_s {
    std::string values, attributes;
    friend bool operator==(const Seen_s&, const Seen_s&) = default;
};
// The state that onCommit compares with, by identifier. It is taken anew on registration, after a
// model is loaded and at the commits that are compared.
std::map<int, Seen_s> seen;

// look leaves these names out, so a change in them alone doesn't count as a change of attributes.
bool isSystemAttribute(std::string_view name) {
    constexpr std::string_view names[]{"SUBDIVIDED",     "__", "OBJECT_LOCKED", "ExtremaMin", "ExtremaMax", "ref_logical_name",
                                       "ref_info_string"};
    return std::ranges::find(names, name) != std::end(names);
}

// Builds each entry in two passes, joined by identifier: first the record's own values, then the
// attributes as "name=value" lines. Both are plain text, so that onCommit needs no more than a
// comparison of strings.
std::map<int, Seen_s> look() {
    std::map<int, Seen_s> now;
    const Ids_t ids = models().GetReferenceModels();
    for (const int id : ids) {
        rmReferenceObjectAggregate_c object;
        if (!object.Select(id)) continue;
        const db_reference_s& r = object.Record();
        std::ostringstream values;
        values << r.file << '|' << r.p.x << '|' << r.p.y << '|' << r.p.z << '|' << r.scale << '|' << r.rotation << '|' << r.display << '|'
               << r.layer << '|' << r.revision;
        now[id].values = std::move(values).str();
    }
    for (const auto& one : models().CreateReferenceService()->GetAttributes(ids)) {
        std::ostringstream text;
        const auto add = [&](const auto& list) {
            for (const auto& [name, value] : list)
                if (!isSystemAttribute(name)) text << name << '=' << value << '\n';
        };
        add(one.texts);
        add(one.integers);
        add(one.doubles);
        now[one.id].attributes = std::move(text).str();
    }
    return now;
}

int onCommit() {
    // With neither listener the costly look is saved. The state then grows old, which does no harm
    // because RegisterCallbacks takes a new one.
    if (!callbacks.modelChanged && !callbacks.attributesChanged) return 1;
    // The new state is stored before anyone is told, so a callback that commits again is compared
    // with it and doesn't hear of the same change twice.
    const std::map<int, Seen_s> before = std::exchange(seen, look());
    // A different count shows a deletion. If one model is deleted and another added, the count
    // stays equal, but the new identifier isn't found among the old ones and counts as a change.
    bool isChanged = before.size() != seen.size(), hasOtherAttributes = false;
    for (const auto& [id, now] : seen) {
        const auto old = before.find(id);
        isChanged |= old == before.end() || old->second.values != now.values;
        // A new model is compared with an empty text: without attributes of its own it reports
        // only modelChanged.
        hasOtherAttributes |= (old == before.end() ? std::string() : old->second.attributes) != now.attributes;
    }
    if (isChanged) call(callbacks.modelChanged);
    if (hasOtherAttributes) call(callbacks.attributesChanged);
    return 1;
}

class rmuiReferenceModelsCallbacks_ci : public rmuiReferenceModelsCallbacks_c {
public:
    void RegisterCallbacks(std::function<void()> modelChanged, std::function<void()> modelLoaded,
                           std::function<void(int id, int code)> representationChanged,
                           std::function<void(std::vector<int> ids)> selectionChanged, std::function<void(int id)> propertiesRequested,
                           std::function<void(int code)> applicationState, std::function<void()> unitSettingsChanged,
                           std::function<void()> attributesChanged) override {
        callbacks = {std::move(modelChanged),        std::move(modelLoaded),           std::move(unitSettingsChanged),
                     std::move(attributesChanged),   std::move(representationChanged), std::move(selectionChanged),
                     std::move(propertiesRequested), std::move(applicationState)};
        cmdRegisterModelLoadedCallback(
            "Reference model UI",
            [] {
                // The state of the model before is replaced first, or the next commit would
                // compare two different models.
                seen = look();
                call(callbacks.applicationState, ModelInUse);
                call(callbacks.modelLoaded);
            },
            true);
        // These handlers are set on every registration, as UnregisterCallbacks gives them back to
        // the program's own dialog or clears them.
        const auto tellProperties = [](int id) { call(callbacks.propertiesRequested, id); };
        selt_set_reference_model_list_callback([](const std::vector<int>& ids) { call(callbacks.selectionChanged, ids); });
        selt_set_reference_model_single_callback(tellProperties);
        dia_set_reference_model_dialog_handler(tellProperties);
        // Display state 2 is told as dimmed, any other as shown.
        SetReferenceModelDisplayListener(
            [](const std::set<int>& ids, int state) { rmuiTellRepresentation(ids, state == 2 ? rmuiDimmed : rmuiShown); });
        seen = look();
        // What follows adds listeners rather than replacing them, so a second round would tell
        // everything twice. They look up the callbacks when they run, and therefore serve later
        // registrations too.
        if (std::exchange(isConnected, true)) return;
        models().AddCommitListener(onCommit);
        cmdRegisterExitFunction([] { rmuiGetCallbacks()->UnregisterCallbacks(); });
        auto* const drawings = drawings::Drawings_i::Get(0);
        drawings->AddEditorOpenedListener([] { call(callbacks.applicationState, DrawingEditorOpen); });
        drawings->AddEditorClosedListener([] { call(callbacks.applicationState, ModelInUse); });
        // One event for all five options. The new value isn't passed on, so the listener has to
        // ask for the settings.
        for (const char* option : {"QZ_UNIT_INPUT_LENGTH", "QZ_UNITDECIMALS_INPUT_LENGTH", "QZ_UNIT_INPUT_ANGLE",
                                   "QZ_UNITDECIMALS_INPUT_ANGLE", "QZ_UNITDECIMALS_INPUT_FACTOR"})
            optOptions_c::Get().AddListener(option, std::function<void(int)>([](int) { call(callbacks.unitSettingsChanged); }));
    }

    void SetInsertionPointCallback(std::function<void(double x, double y, double z)> callback) override {
        insertionPoint = std::move(callback);
        // The forwarder reads insertionPoint at the time of the pick. UnregisterCallbacks can
        // therefore silence it by emptying that variable.
        rmSetInsertPointCallback([](double x, double y, double z) { call(insertionPoint, x, y, z); });
        rmSetInsertCancelCallback([](const std::string&) {});
    }

    // The listeners added once stay connected and find empty callbacks from now on. isConnected
    // stays true for that reason, and a later registration doesn't add them again.
    void UnregisterCallbacks() override {
        callbacks = {};
        insertionPoint = nullptr;
        SetReferenceModelDisplayListener({});
        diaUseOwnReferenceDialog();
    }

private:
    bool isConnected = false;
};

}  // namespace

// A single object for the whole run, because isConnected must outlast each registration.
rmuiReferenceModelsCallbacks_c* rmuiGetCallbacks() {
    static rmuiReferenceModelsCallbacks_ci service;
    return &service;
}

void rmuiTellRepresentation(const std::set<int>& ids, rmuiRepresentation_e representation) {
    for (const int id : ids) call(callbacks.representationChanged, id, representation);
}

// Both ways to a model's properties, selecting a single one and asking for its dialog, must lead
// to the same place, so they are switched together.
void diaUseOwnReferenceDialog() {
    const auto show = [](int id) { dia_show_reference_object_dialog_for(id); };
    selt_set_reference_model_single_callback(show);
    dia_set_reference_model_dialog_handler(show);
}
