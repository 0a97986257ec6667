#pragma once

// What the library was given and what it has open. For its own sources.

#include <array>
#include <deque>
#include <filesystem>
#include <functional>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <unordered_map>
#include <vector>

#include "corpa/store/store.h"
#include "plana/callbacks.h"
#include "plana/drawings.h"
#include "plana/records.h"
#include "plana/text_store.h"

struct dxkgroup_s;

namespace drawings {

using model::store::Store_c;

inline Store_c& model() { return model::store::Db(model::store::DB_MODEL); }
inline Drawings_i& all() { return *Drawings_i::Get(); }

enum OpenMode_e { OPEN_EDITOR = 0, OPEN_READ_ONLY = 3, OPEN_BACKGROUND = 4, OPEN_WITHOUT_PRESENTATION = 5 };

class DrawingDb_c;

struct MovedLabel_s {  // of a view in another drawing, as the mark tells it that has made the view
    int drawing = 0;
    drLabel_s label;  // without its texts
    std::array<std::string, 5> texts;
    std::string name;
    bool isNameOfView = false;  // while that has no title of its own
    friend bool operator==(const MovedLabel_s&, const MovedLabel_s&) = default;
};

struct MovedView_s {  // to another drawing, which gets it when its own is saved
    int view = 0;     // it was
    int target = 0;
    std::unique_ptr<DrawingDb_c> content;
    int copy = 0;  // in the content, and then in the target
    bool isDelivered = false;
    std::map<int, MovedLabel_s> labels;  // by mark, as it left
};

class DrawingDb_c : model::store::StoreListener_i {  // an open drawing: a store of its own
public:
    DrawingDb_c(std::string name, int drawing, int mode);
    ~DrawingDb_c() override;

    Store_c store;
    TextIndex_c texts{store};
    std::string name;  // name key; also of its undo journal
    int drawing = 0;   // list entry, 0 while there is none
    int mode = OPEN_BACKGROUND;
    int workingView = 10;
    bool areViewsAsSaved = true;        // since it was opened or saved, only what the drawing says of itself has changed
    std::map<int, dxkgroup_s*> groups;  // segment groups of the views, by world; only while it is shown
    std::map<int, int> drawn;           // objects that the drawer shows, with their worlds
    std::vector<MovedView_s> moved;     // since it was opened, also those that were undone
    std::map<int, MovedLabel_s> told;   // by mark: what the other drawings have

    bool IsShown() const { return mode == OPEN_EDITOR; }
    int Insert(model::store::Record_s&);    // under an identifier that neither the model nor another drawing has
    const drView_s* View(int world) const;  // null: no such view
    const drView_s* ViewById(int id) const { return store.Get<drView_s>(id); }
    int Shown(int modelObject, int world) const;  // what stands for it in a view; 0 none
    std::vector<int> IdsIn(int world, int type) const;
    uint64_t ShownRevision() const {
        return shownRevision;
    }                                      // another one whenever a view shows other objects; no two drawings have the same
    bool IsMerged(const drMark_s&) const;  // another mark of its view stands for its object, too
    drDrawing_s Properties() const;        // of the drawing; as made when it has none
    int PropertiesId() const;

private:
    void OnChange(const model::store::Change_s&) override;
    void OnReload() override;
    void OnCommit(std::span<const model::store::Change_s>, model::store::Reason_e) override;
    using Shown_t = std::array<int, 4>;  // model object, world, type, identifier
    static Shown_t ShownAs(const model::store::Object_s*);
    mutable std::set<Shown_t> shown;
    mutable bool areShownKnown = false;
    uint64_t shownRevision;
    mutable std::map<std::pair<int, int>, std::set<int>> merged;  // world, model object → marks
    mutable uint64_t mergedRevision = ~uint64_t(0);
    struct InWorlds_s {
        uint64_t revision = ~uint64_t(0);
        std::unordered_map<int, std::vector<int>> ids;  // by world
    };
    mutable std::map<int, InWorlds_s> inWorlds;  // by type
    mutable std::map<int, int> worlds;           // world → identifier
    mutable uint64_t worldsRevision = ~uint64_t(0);
};

struct State_s {
    // Given by the application
    model::Model_i* modelLibrary = nullptr;
    model::ModelCoCreator_i* creator = nullptr;
    solids::Query_i* solids = nullptr;
    productmodel::DbStructCrud_i* crud = nullptr;
    productmodel::StructuralPM_i* structural = nullptr;
    catalogs::BoltCatalog_i* bolts = nullptr;
    catalogs::ProfileCatalogs_i* profiles = nullptr;
    common::Option_i* options = nullptr;
    std::function<int(const char*, const char*)> snapshot;
    std::function<void(int, int)> notifyModel;
    std::function<bool(int&, int&)> frameSize;
    std::unique_ptr<DrawingsStatusBarFeedback_i> statusBar;
    grprDrawer_c* drawer = nullptr;
    grprPresentationPluginCaller_c* plugins = nullptr;

    // Open drawings: the editor's, those opened in the background, and empty ones under construction. One is current.
    std::vector<std::unique_ptr<DrawingDb_c>> open;
    DrawingDb_c* current = nullptr;
    DrawingDb_c* editor = nullptr;
    std::string name;                   // what SetDrawingDatabaseName last gave
    std::vector<DrawingDb_c*> before;   // the current ones under those opened in the background
    std::map<int, DrawingDb_c*> aside;  // by handle
    std::map<int, std::string> asideNames;
    int lastHandle = 0;

    std::unique_ptr<Store_c> templates;  // another model, whose drawings are cloned: database "Model2"
    std::string templateFolder;
    std::filesystem::path templateFile;
    std::filesystem::file_time_type templateSaved;  // when it was read: others go on working in it

    int editorMode = 1, editorState = 0;
    bool batch = false, freePlacing = true, partCuts = true;
    DrawingEditorSettings_s settings;
    std::vector<std::function<void()>> loaded, opened, closed, afterNumbering;
};
State_s& state();

std::string option(const char* name);                         // empty without a registry
std::string option(const char* name, const char* otherwise);  // that only without a registry: users may want an empty text
int intOption(const char* name, int otherwise);
bool boolOption(const char* name);
bool isTurnedOff(const char* name);  // one that is on by default
double doubleOption(const char* name, double otherwise);
std::string fontOption(const char* name, const std::string& own);  // in place of the program's font, which stands for none
struct OptionSymbol_s {                                            // "bramix@12"
    std::string library;
    int number = -1;  // none
};
OptionSymbol_s symbolOption(const char* name);
std::string degreeSign();

// The store of drawing objects in which callers work: that of the current drawing, else the model's own for drawings.
Store_c& objects();
DrawingDb_c* owner(int id);  // the open drawing that holds the object; null none. The current one first

// Rebuilds what these objects show. Called when the queue is delivered.
void redraw(const std::set<int>& ids);
void erasePresentation(DrawingDb_c&, int id);
void forgetViewSolids(const DrawingDb_c&);
bool viewFramesShown();
void forgetSegments();  // temporary ones: their world has gone

void close(DrawingDb_c*);  // drops it, and its graphics

bool staysInside(const std::string& name);  // of a file: leads out of no folder
std::string drawingsFolder();               // of the open model, with its last separator; empty without a model

}  // namespace drawings
