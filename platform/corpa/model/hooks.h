#pragma once

// What the application registers with the model library at start-up. Everything given here is kept for the life of the process, and
// everything is optional: a library that was given nothing works and calls nobody.

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "geometry/plain.h"

namespace catalogs {
class ProfileCatalogs_i;
class MaterialCatalog_i;
class BoltCatalog_i;
}  // namespace catalogs
namespace common {
struct Option_i;
struct ErrorFeedback_i;
}  // namespace common
class cdbProcessControl_i;

namespace model {

namespace options {
void SetInstance(common::Option_i*);  // not owned; asked at each use
common::Option_i* Instance();         // null until one was given
}  // namespace options

// Null gives back a private coordinate system, the global one at first.
void ResetGlobalTransformationsCallbackInterface(std::unique_ptr<trGlobalTranformationsCallback_i>);

struct CommonObjectEntry_s {
    std::string name, label;
    int type = 0;
};
using PrintFn_t = std::function<void(const std::string& text)>;  // texts carry their line end
using MarkPoints_t = std::function<int(int part, std::vector<Vector_c>& points)>;

class ModelHooks_i {
public:
    void SetProfileCatalogs(::catalogs::ProfileCatalogs_i*);  // catalogs are not owned
    void SetMaterialCatalog(::catalogs::MaterialCatalog_i*);
    void SetBoltCatalog(::catalogs::BoltCatalog_i*);
    ::catalogs::ProfileCatalogs_i* GetProfileCatalogs();  // null until given
    ::catalogs::MaterialCatalog_i* GetMaterialCatalog();
    ::catalogs::BoltCatalog_i* GetBoltCatalog();

    bool SetIdleFunctions(int (*add)(int period, void (*)()), void (*remove)(void (*)()));  // true when both are given
    void Initialise() {}                                                                    // once, before the first dialog
    std::vector<CommonObjectEntry_s> CommonObjects(int = 200) { return {}; }                // toolbar entries of loadable object kinds
    void PrepareMainFrame() {}
    void PrepareSession() {}
    void InstallHooks();  // the last call of the hook installation

    void SetSessionItemHandler(std::function<void(const std::string& path)>);  // before a save replaces or removes the file
    void SetPrintFunctions(PrintFn_t messages, PrintFn_t errors);              // without them texts go to the session log
    void SetViewLog(int on);                                                   // trace lines of view rows; on at start
    void SetSolidErrorHandler(std::function<int(int count)>);                  // after a commit in which solids failed
    void SetProcessControl(std::unique_ptr<cdbProcessControl_i>);              // these two serve the connection to a server
    void SetErrorFeedback(std::unique_ptr<common::ErrorFeedback_i>);
    void SetPhaseStatusHandler(std::function<int()>);                         // after another phase became the current one
    void SetMarkPointHandlers(MarkPoints_t popMarks, MarkPoints_t scribing);  // an empty one leaves the handler given before
    int GetPopMarkPoints(int part, std::vector<Vector_c>& points);            // how many; 0 without a handler
    int GetScribingPoints(int part, std::vector<Vector_c>& points);
};

}  // namespace model
