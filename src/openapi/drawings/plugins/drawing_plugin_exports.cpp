/*
 * Lets .NET code announce drawing plug-ins, supply their input, and insert, read, change or delete
 * the objects they make. Values and picks travel beside the records as lists of the client, which
 * popValues and popPicks take and pushValues gives. insert starts a run with the picks it was
 * sent; noteRun, called back with the outcome, keeps the object in lastRun, where a select without
 * an identifier finds it. When input is being defined, setInput queues it in the manager, and
 * complete either runs the plug-in or drops the queue.
 */
#include "openapi/drawings/plugins/drawing_plugin_exports.h"

#include <algorithm>
#include <tuple>

#include "base/kit/fenestra_interface.h"
#include "openapi/drawings/plugins/drawing_plugins.h"
#include "openapi/drawings/plugins/plugin_input.h"
#include "openapi/drawings/plugins/plugin_manager.h"
#include "openapi/drawings/plugins/plugin_operations.h"

namespace {

drawings::Drawings_i& plana() { return dotGrLibrary(); }
grpluManager_c& manager() { return grpluGetManager(); }

// There is one of these for all clients. noteRun sets object and plugin, while hasFailed is
// changed only by complete.
struct Run_s {  // the last one that has ended
    int object = 0;
    std::string plugin;
    bool hasFailed = false;
} lastRun;

// --- Announcing --------------------------------------------------------------------------------------------

int add(const dotGrPluginRegistration_t& record) {
    const std::string name = record.name ? record.name : "", dialog = record.dialog ? record.dialog : "";
    const auto exists = [](const std::string& action) { return kit_dao_findobject(1, "action", action.c_str(), 3) != 0; };
    // When an action with the prefix gr_ exists, none is created here, and the manager is told
    // that the plug-in isn't new.
    const bool isNew = !name.empty() && !exists("gr_" + name);  // no toolbar has a button for it
    // Announcing a plug-in again finds this action and doesn't create a second one. A plug-in
    // called Stairs gets the action DrawingPluginStairs with the picture Stairs.bmp.
    if (isNew && !exists("DrawingPlugin" + name))
        dao_createobject(1, "action", ("DrawingPlugin" + name).c_str(), 4,
                         {{"COMMAND", "ail_create_drawing_plugin"},
                          {"COMMANDPARAMETER", name},
                          {"LABEL", name},
                          {"TIP", "Create " + name},
                          {"BITMAP", name + ".bmp"}});
    const bool isKind = qzAssert(record.kind == 1 || record.kind == 2, "false");
    // An unknown kind is registered as 0. A plug-in without a name isn't registered at all, though
    // the answer is still 1.
    if (!name.empty()) manager().AddPlugin(name, dialog, isKind ? record.kind : 0, isNew);
    return 1;
}

// --- Input -------------------------------------------------------------------------------------------------

bool setPoints(const dotGrPluginInputRecord_t& record, int world) {
    constexpr int anyNumber = 4;
    // The types 1 to 3 are at the same time the number of points that must come: type 2 with three
    // points is refused. Type 4 takes any number that the record can hold.
    const bool isCounted = record.type == anyNumber || record.pointCount == record.type;
    if (!qzAssert(isCounted, "!\"Inconsistent received/expected points in dotGrExportSetPluginInput\"")) return false;
    if (record.pointCount < 0 || record.pointCount > int(dotPointColumns_t::capacity)) return false;
    std::vector<Vector_c> points;
    for (int i = 0; i < record.pointCount; ++i) {
        Vector_c point = record.points.Get(size_t(i));
        // Reads x, y and z as three numbers in a row, which relies on their order in Vector_c. One
        // bad coordinate refuses the whole input, and nothing has been queued by then.
        if (!dotAreNumbers({&point.x, 3})) return false;
        // Queued points are all in the coordinates of the input view, whichever view they were
        // given in.
        if (world != manager().GetInputView()) plana().ConvertPoint(world, manager().GetInputView(), point);
        points.push_back(point);
    }
    manager().AddPendingInput({manager().GetInputView(), points});
    return true;
}

bool setObject(const dotGrPluginInputRecord_t& record, int world) {
    constexpr int kinds[] = {GR_O_DIMENSION, GR_O_DIM_SET, GR_O_DRAWING_PART, GR_O_DRAWING_VIEWS, GR_O_SHEET, GR_O_GRID, GR_O_GRID_LINE};
    // Unlike points, an object can't be converted to another view, so it has to come from the
    // input view itself.
    if (world != manager().GetInputView() || !std::ranges::count(kinds, plana().GetObjectType(record.object))) return false;
    manager().AddPendingInput({world, record.object});
    return true;
}

int setInput(const dotGrPluginInputRecord_t& record) {
    constexpr int object = 5;
    const int world = dotGrViewIdToWorld(record.view);
    if (!qzAssert(record.type >= 1 && record.type <= object, "false") || !world) return 0;
    // The first input settles the view for those that follow. It has to be set beforehand, because
    // setPoints and setObject compare with it, and is taken back when the input is refused, so
    // that the next one may choose another view.
    const bool isFirst = !manager().GetInputView();
    if (isFirst) manager().SetInputView(world);
    const bool isTaken = record.type == object ? setObject(record, world) : setPoints(record, world);
    if (isFirst && !isTaken) manager().SetInputView(0);
    return isTaken;
}

int getInput(dotGrPluginInputRecord_t& record) {
    std::vector<grclaPluginInput_c> inputs;
    // Only the inputs of the plug-in object that is active at the moment can be read. Without one
    // the answer is 0.
    const auto object = manager().GetActivePlugin() ? plana().GetPlugin(manager().GetActivePlugin(), 0, &inputs) : nullptr;
    // The index counts from 1.
    if (!object || record.index < 1 || record.index > int(inputs.size())) return 0;
    const grclaPluginInput_c& input = inputs[size_t(record.index - 1)];
    record.view = dotGrWorldToViewId(input.GetView());
    if (input.IsObjectInput()) {
        record.type = 5;
        record.object = input.GetObjectId();
        return 1;
    }
    const std::vector<Vector_c>& points = input.GetPoints();
    if (!qzAssert(!points.empty(), "!\"ConvertCoreInputToDotInput\"")) return 0;
    const int count = int(points.size()), from = std::clamp(record.firstPoint, 0, count);
    // The type goes by all points of the input, with 4 for four or more, but pointCount by this
    // page. Six points read from firstPoint 4 give type 4 and, if the record holds as many, a
    // pointCount of 2.
    record.type = std::min(count, 4);
    record.pointCount = std::min(count - from, int(dotPointColumns_t::capacity));
    for (int i = 0; i < record.pointCount; ++i) record.points.Set(size_t(i), points[size_t(from + i)]);
    // To go on, the caller adds pointCount to firstPoint. hasMore is set but not cleared here, so
    // it should come in as 0.
    if (from + record.pointCount < count) record.hasMore = 1;
    return 1;
}

int complete(const dotClientId_t& client) {
    // The client's picking is ended first, and so in every case, even when the next line finds
    // that no input was asked for.
    const bool isComplete = dotGrEndPluginInput(client) && manager().HasPendingInputs();  // else the user has interrupted its picks
    if (!manager().GetPluginDefineInputRunning()) return 0;                               // nobody was asked
    // Cleared before the plug-in runs, so that dotGrExportPluginQueueHandler no longer reports a
    // definition under way.
    manager().SetPluginDefineInputRunning(false);
    lastRun.hasFailed = !isComplete;
    if (isComplete) return grpluRunDefinedPlugin();
    // What was picked before the interruption must not turn up in the next definition.
    manager().DropPendingInputs();
    return 0;
}

// --- Lists that go with a record ---------------------------------------------------------------------------

template <class T>
bool join(const std::vector<std::string>& names, const std::vector<T>& values, std::vector<std::pair<std::string, T>>& out) {
    // The sizes are compared within the condition, so lists of unequal length add nothing, and the
    // answer is false.
    for (size_t i = 0; names.size() == values.size() && i < names.size(); ++i) out.emplace_back(names[i], values[i]);
    return names.size() == values.size();
}

bool popValues(const std::string& dialog) {
    std::vector<std::string> texts, textNames, doubleNames, integerNames;
    std::vector<double> doubles;
    std::vector<int32_t> integers;
    // Joined by & and not &&, so that every list is taken even when one is missing. One left
    // behind would be mistaken for a list of the next request.
    const bool areSent = dotGrPopStringList(texts) & dotGrPopStringList(textNames) & dotGrPopDoubleList(doubles) &
                         dotGrPopStringList(doubleNames) & dotGrPopIntList(integers) & dotGrPopStringList(integerNames);
    model::PluginArguments_s values;
    const bool areEven =
        join(integerNames, integers, values.integers) & join(doubleNames, doubles, values.doubles) & join(textNames, texts, values.texts);
    // The dialog is touched only when all lists have come and fit together. The applied values go
    // in first, and the sent ones are then written over them.
    return areSent && areEven && manager().SetAttributesFromODTreeAppliedValuesToDialogValues(dialog) &&
           manager().SetAttributesToODTreeDialogValues(dialog, values);
}

template <class T>
std::pair<std::vector<std::string>, std::vector<T>> split(const auto& pairs) {
    std::pair<std::vector<std::string>, std::vector<T>> out;
    for (const auto& [name, value] : pairs) {
        out.first.push_back(name);
        out.second.push_back(value);
    }
    return out;
}

void pushValues(const std::string& dialog) {
    model::PluginArguments_s values;
    manager().GetAttributesFromODTreeDialogValues(dialog, values);
    auto texts = split<std::string>(values.texts);
    auto doubles = split<double>(values.doubles);
    auto integers = split<int32_t>(values.integers);
    // Four of the six lists are lists of strings, and nothing but their order tells them apart:
    // the values of a type come before its names, and texts before doubles before integers.
    dotGrPushStringList(std::move(texts.second));
    dotGrPushStringList(std::move(texts.first));
    dotGrPushDoubleList(std::move(doubles.second));
    dotGrPushStringList(std::move(doubles.first));
    dotGrPushIntList(std::move(integers.second));
    dotGrPushStringList(std::move(integers.first));
}

std::shared_ptr<dotGrPluginInput_c> popPicks() {  // null: they make no sense
    using Input_t = dotGrPickerInput_t;
    std::vector<int32_t> objects, sizes, views, codes;
    const bool areSent = dotGrPopIntList(objects) & dotGrPopIntList(sizes) & dotGrPopIntList(views) & dotGrPopIntList(codes);
    const std::vector<Vector_c> points = dotGrGetPointList();
    // Emptied whether or not the other lists have come, so that old points don't get into a later
    // request.
    dotGrSetPointList({});
    qzAssert(codes.size() == views.size(),
             "aListOfTypes.GetCount() == aListOfViewIdentifiers.GetCount() && \"aListOfTypes.Count should be equal to "
             "aListOfViewIdentifiers.Count\"");
    qzAssert(codes.size() == sizes.size(),
             "aListOfTypes.GetCount() == aListOfSizesOfPointLists.GetCount() && \"aListOfTypes.Count should be equal to "
             "aListOfSizesOfPointLists.Count\"");
    auto picks = std::make_shared<dotGrPluginInput_c>();
    // All picks share one list of points and one of objects, and each takes its part from where
    // the one before has stopped. A POINT followed by POINTS of size 4 takes point 0, then the
    // points 1 to 4.
    size_t nextPoint = 0, nextObject = 0;
    for (size_t i = 0; areSent && i < codes.size(); ++i) {
        const int code = codes[i], size = i < sizes.size() ? sizes[i] : 0;
        const bool isKnown = (code >= Input_t::POINT && code <= Input_t::OBJECT_AND_POINT) || code == Input_t::NOTHING;
        if (!qzAssert(isKnown, "!\"Invalid dotGrPluginInputRelation_e encountered.\"")) return nullptr;
        Input_t& pick = picks->inputs.emplace_back();
        pick.code = code;
        // Such a pick keeps its place in the sequence but uses up neither points nor objects, and
        // needs no view.
        if (code == Input_t::NOTHING) continue;
        pick.world = i < views.size() ? dotGrViewIdToWorld(views[i]) : 0;
        // Codes up to THREE_POINTS equal their number of points, and POINTS has it in the list of
        // sizes. For the rest the comparison gives 1 for OBJECT_AND_POINT and 0 for OBJECT.
        const int count = code <= Input_t::THREE_POINTS ? code : code == Input_t::POINTS ? size : code == Input_t::OBJECT_AND_POINT;
        const bool hasObject = code == Input_t::OBJECT || code == Input_t::OBJECT_AND_POINT;
        // nextPoint never exceeds the number of points, because each pick is checked here before
        // it advances, so the subtraction can't wrap around.
        if (!pick.world || count < 0 || size_t(count) > points.size() - nextPoint || (hasObject && nextObject == objects.size()))
            return nullptr;
        if (!qzAssert(code != Input_t::POINTS || count, "!\"Incorrect input sequence\"")) return nullptr;
        pick.points.assign(points.begin() + nextPoint, points.begin() + nextPoint + count);
        nextPoint += size_t(count);
        if (hasObject) pick.objects = {objects[nextObject++]};
    }
    return areSent ? picks : nullptr;
}

// --- Plug-in objects ---------------------------------------------------------------------------------------

std::string dialogOf(const std::string& plugin) {
    std::string dialog;
    manager().GetPluginDialog(plugin, dialog);
    return dialog;
}

void noteRun(bool isDone, int object, const std::string& plugin) {
    // A failed run clears both, so that a later select doesn't find the object of an earlier one.
    lastRun.object = isDone ? object : 0;
    lastRun.plugin = isDone ? plugin : "";
}

bool insert(dotGrPlugin_t& record) {
    const std::string plugin = dotRead(record.name);
    // Values and picks are both taken before anything is judged, so a refused insert leaves no
    // lists behind.
    const bool areValues = popValues(dialogOf(plugin));
    const auto picks = popPicks();
    if (!areValues || !picks || !manager().IsPluginRegistered(plugin)) return false;
    // Picks and callback are in place before the run starts, and the picks are removed again if it
    // can't. True means that the run was accepted; the object's identifier is not filled in here
    // but has to be asked for by select.
    dotGrBeginPluginInput(record.head.client, picks);
    grpluSetRunFinishedCallback(noteRun);
    if (grpluRunPlugin(plugin)) return true;
    dotGrClientData().RemovePluginInputs(record.head.client);
    return false;
}

bool select(dotGrPlugin_t& record) {
    constexpr int runHasFailed = 7;
    int& id = record.head.object.id;
    // Identifier 0 asks for the outcome of the last run. Its failure has a code of its own, which
    // dotGrServeRecord leaves as it is.
    if (!id && lastRun.hasFailed) {
        record.head.result = runHasFailed;
        return false;
    }
    // The name has to match, so a question about another plug-in doesn't get this object. id
    // refers into the record, where dotGrFind reads it on the next line.
    if (!id && lastRun.plugin == dotRead(record.name)) id = lastRun.object;
    const auto object = dotGrFind<grclaPlugin_c>(record.head);
    if (!object) return false;
    dotWrite(record.name, object->GetName());
    const std::string dialog = dialogOf(object->GetName());
    // The object's values go through the dialog: first from the object into it, then from there
    // into the client's lists.
    manager().PutAttributesToODTree(dialog, id);
    pushValues(dialog);
    return dotGrFillObjectIdentifiers(record.head, *object);
}

bool modify(dotGrPlugin_t& record) {
    const std::string dialog = dialogOf(dotRead(record.name));
    const int id = record.head.object.id;
    // The lists are taken first, even if the identifier turns out wrong. Each step needs the one
    // before: the values reach the dialog, then the object, and then the plug-in runs again. The
    // closing select reads everything back, so the caller gets the object as it is after the run.
    return popValues(dialog) && id > 0 && manager().IsPluginObjectOfDialog(dialog, id) &&
           manager().SetAttributesFromODTreeDialogValues(dialog, id) && grpluUpdatePluginObjects(id) && select(record);
}

bool remove(dotGrPlugin_t& record) {
    const int id = record.head.object.id;
    // An object can't be deleted while it is the active plug-in.
    if (id <= 0 || !qzAssert(id != manager().GetActivePlugin(), "ActivePlugin != ObjectId")) return false;
    dotGrUnselect(id);
    return grpluDeletePluginObject(id);
}

// Needs no object, only the plug-in's name, and gives the values that its dialog holds at the
// moment.
bool readDialog(dotGrPlugin_t& record) {
    pushValues(dialogOf(dotRead(record.name)));
    return true;
}

}  // namespace

uint32_t dotGrExportPluginHandler(dotGrPlugin_t* plugin) {
    // The export answers the result itself, so codes such as the 7 from select reach the caller,
    // and a null record gives 1.
    const dotGrRules_t rules{
        .answer = DOT_GR_ANSWERS_RESULT, .hasLists = true, .illegal = "!\"Illegal QueryType in dotGrExportPluginHandler.\""};
    return dotGrServe(plugin, {.remove = remove,
                               .insert = insert,
                               .modify = modify,
                               .select = select,
                               .further = readDialog,
                               .furtherQuery = dotGrReadDialogValues,
                               .rules = rules});
}

uint32_t dotGrExportAddPlugin(const dotGrPluginRegistration_t* plugin) {
    dotServe(add, plugin);
    return 1;
}

uint32_t dotGrExportSetPluginInput(const dotGrPluginInputRecord_t* input) { return uint32_t(dotServe(setInput, input)); }
uint32_t dotGrExportGetPluginInput(dotGrPluginInputRecord_t* input) { return uint32_t(dotServe(getInput, input)); }

uint32_t dotGrExportCurrentDefineInputClientId(const dotClientId_t* client) {
    return uint32_t(dotServe(dotGrRegisterPluginClient, client));
}

uint32_t dotGrExportDefineInputCompleted(const dotClientId_t* client) { return uint32_t(dotServe(complete, client)); }
// Answers 1 while input is being defined, and for a null record as well.
uint32_t dotGrExportPluginQueueHandler(const void* record) { return !record || manager().GetPluginDefineInputRunning(); }
uint32_t dotGrExportPluginRunCompleted(const void*) { return 1; }
