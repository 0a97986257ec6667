/*
 * Keeps named template instances for drawings and for marks in two separate maps, so the same name
 * may exist in both. Creating a name loads the layout through one shared manager and ties it to a
 * handler, which supplies the rows; measuring and drawing then find the instance by name and first
 * tell the handler which run, or for marks also which object, it stands for. Layouts of drawings
 * are released with their instance, while that of the latest mark stays loaded for the next one.
 */
#include "reports/content/drawing_templates.h"

#include <filesystem>
#include <map>
#include <memory>

#include "base/kit/fenestra_interface.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "plana/drawings.h"
#include "reports/content/report_run.h"
#include "reports/content/template_cache.h"
#include "reports/content/template_drawer.h"
#include "reports/content/template_files.h"
#include "reports/content/tpl_handler.h"
#include "reports/content/value_format.h"
#include "view/world/current_world.h"

using namespace Wenta;

namespace {

// The layout is not owned here, but it holds a pointer to the handler in this struct. The maps
// therefore store instances by unique_ptr, so that the address stays the same when one is moved
// into a map.
struct Instance_s {
    DtTemplate* layout;
    std::unique_ptr<DtOutput, TplDeleter> output = TplMake<DtOutput>();
    tplHandler_c handler;
};
using Instances_t = std::map<std::string, std::unique_ptr<Instance_s>>;

Instances_t& ofDrawings() {
    static Instances_t instances;
    return instances;
}

Instances_t& ofMarks() {
    static Instances_t instances;
    return instances;
}

// release() gives up ownership on purpose: the manager is never destroyed, so no layout loses it
// during the shutdown of other statics.
DtManager& manager() {  // for the life of the process
    static DtManager* const shared = [] {
        DtManager* made = TplMake<DtManager>("fullbitmapcontrol").release();
        made->SetLogCallback(qzLogTemplateMessage);
        made->SetSymbolPath(GetTemplateSymbolPath().c_str());
        return made;
    }();
    return *shared;
}

Instance_s* find(const Instances_t& instances, const std::string& name) {
    const auto found = instances.find(name);
    return found == instances.end() ? nullptr : found->second.get();
}

// The name must not be in the map yet, which the callers check first. emplace would otherwise drop
// the new instance while the layout already points to its handler.
void add(Instances_t& to, const std::string& name, DtTemplate& layout, int mode, int drawing, int run) {
    auto instance = std::make_unique<Instance_s>(&layout);
    instance->handler.m_Mode = mode;
    instance->handler.m_TemplateObject = drawing;
    instance->handler.m_RunId = run;
    instance->output->SetDrawer(&GetTemplateDrawer());
    layout.SetHandler(&instance->handler);
    to.emplace(name, std::move(instance));
}

bool draw(Instance_s& instance, const char* world, double x, double y, double xScale, double yScale, bool flag) {
    constexpr int toWorld = 2, asGraphics = 1, allColours = 255;
    DtOutput& output = *instance.output;
    output.SetDrawer(&GetTemplateDrawer());
    output.SetSettings({.destination = toWorld, .format = asGraphics, .x = x, .y = y, .target = world});
    output.SetColours(allColours);
    output.SetTransparent(flag);
    // Run is skipped when Begin fails, but Finish is called in both cases, and success needs all
    // three to answer 0.
    const bool isDrawn = output.Begin() == 0 && output.Run(instance.layout, 0, xScale, yScale) == 0;
    return output.Finish(1) == 0 && isDrawn;
}

// Marks are drawn one after the other, mostly from one file: the last one stays loaded.
DtTemplate* markTemplate(const std::string& path) {
    // Remembers the id and not the pointer, and asks the manager for it each time; id 0 means that
    // nothing is remembered. The layout is reused only if both path and file time agree, so an
    // edited template is read anew.
    static struct {
        std::string path;
        int id = 0;
        std::filesystem::file_time_type time;
    } last;
    std::error_code error;
    const auto time = std::filesystem::last_write_time(path, error);
    if (DtTemplate* known = last.id ? manager().GetById(last.id) : nullptr) {
        if (last.path == path && last.time == time) {
            // The layout still carries the rows and measures of the mark before, which must go
            // before it serves another.
            known->ResetRows();
            known->ResetLayout();
            return known;
        }
        manager().Release(known);
    }
    DtTemplate* loaded = manager().Load(path.c_str());
    // A failed load stores id 0, so the next call tries to load even for the same path and time.
    last = {path, loaded ? loaded->GetId() : 0, time};
    return loaded;
}

}  // namespace

// --- Tables of the sheet

int CreateDrawingTemplate(const std::string& name, int drawing) {
    // A known name counts as done and keeps its earlier layout and drawing number; to change
    // either, delete it first.
    if (find(ofDrawings(), name)) return 1;
    std::string path;
    DtTemplate* layout = LocateTemplateFile(name, path, tplDrawingTemplate) ? manager().Load(path.c_str()) : nullptr;
    if (!layout) return 0;
    add(ofDrawings(), name, *layout, tplSourceDrawing, drawing, 0);
    return 1;
}

int DeleteDrawingTemplate(const std::string& name) {
    // extract takes the instance out of the map but keeps it alive until the function returns, so
    // the layout is released while the handler it points to still exists.
    const auto node = ofDrawings().extract(name);
    if (node.empty()) return 0;
    manager().Release(node.mapped()->layout);
    return 1;
}

int GetDrawingTemplateRowCount(const std::string& name) {
    const Instance_s* instance = find(ofDrawings(), name);
    return instance ? instance->handler.GetRowCount() : 0;
}

bool MeasureDrawingTemplate(const std::string& name, double& width, double& height, double scale, int run) {
    Instance_s* instance = find(ofDrawings(), name);
    if (!instance) return true;
    // The run is set before the layout is calculated, since the same instance may have served
    // another run before.
    instance->handler.m_RunId = run;
    const bool isDynamic = optOptions_c::Get().GetBool("QZ_USE_DYNAMIC_ROW_WIDTH_IN_TEMPLATES");
    return instance->output->SetFirstPage(0) == 0 && instance->output->Layout(instance->layout, 0, scale, isDynamic, &width, &height) == 0;
}

bool DrawDrawingTemplate(const std::string& name, const char* world, double x, double y, double scale, int run, bool flag) {
    Instance_s* instance = find(ofDrawings(), name);
    if (!instance) return false;
    instance->handler.m_RunId = run;
    // A null or empty name leaves the current world as it is.
    if (world && *world) kit_daw_setcurrentworld(world);
    return draw(*instance, world, x, y, scale, scale, flag);
}

// --- Marks

int CreateMarkTemplate(const std::string& name, int run) {
    const drawings::DatabaseScope scope(drawings::Drawings_i::Get()->GetCurrentDatabaseName().c_str());
    if (!scope) return 0;
    if (find(ofMarks(), name)) return 1;
    std::string path;
    DtTemplate* layout = LocateMarkTemplateFile(name, path) ? markTemplate(path) : nullptr;
    if (!layout) return 0;
    add(ofMarks(), name, *layout, tplSourceList, 0, run);
    return 1;
}

int DeleteMarkTemplate(const std::string& name) {
    const drawings::DatabaseScope scope(drawings::Drawings_i::Get()->GetCurrentDatabaseName().c_str());
    // Only the instance is erased. The layout stays with the manager, because markTemplate may
    // hand it out again, and add then gives it a new handler.
    return scope ? int(ofMarks().erase(name)) : 0;
}

// a and b reach draw as the scales in x and y, so a mark can be stretched differently in the two
// directions.
bool DrawMarkTemplate(const std::string& name, int object, double a, double x, double y, double b, bool flag) {
    drawings::Drawings_i& plana = *drawings::Drawings_i::Get();
    const drawings::DatabaseScope scope(plana.GetCurrentDatabaseName().c_str());
    Instance_s* instance = scope ? find(ofMarks(), name) : nullptr;
    if (!instance) return false;
    instance->handler.SetObjectTable({object});
    instance->handler.m_RunId = plana.GetIdentifierOfWorld(wrld_get_current_world());
    const int context = models().SetEditContext(0);  // a mark tells of the model, also while a component is being edited
    const bool isDrawn = draw(*instance, kit_daw_getcurrentworld(), x, y, a, b, flag);
    // The former context is put back whether or not drawing succeeded; an early return between the
    // two calls would leave the session in context 0.
    models().SetEditContext(context);
    return isDrawn;
}

// --- Values and pictures

bool FormatTemplateValue(double value, std::string& text, const std::string& quantity, const std::string& unit, int decimals,
                         const std::string& accuracy) {
    tplValueFormatter_s formatter;
    formatter.SetAccuracy(accuracy);
    formatter.SetDecimals(decimals);
    formatter.value = value;
    return formatter.Format(quantity, unit, text);
}

int tplReleaseTemplateBitmaps() {
    TplFactoryDelete("bitmaps", nullptr);
    return 1;
}
