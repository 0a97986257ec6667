#pragma once

// What the process knows about the open model beside the model itself. Only for the sources of this folder.

#include <functional>
#include <string>

#include "corpa/model/hooks.h"
#include "corpa/store/store.h"

namespace model {

struct State_s {
    bool open = false;
    bool dataClosed = false;  // the store is empty already, the rest of the closing is still to come: nothing may be saved
    std::string path;         // the database file; empty without a model
    std::string name;         // as the application calls the model
    bool autosave = false;    // open reads, save writes the autosave file
    bool autosaveQuestionHandled = false;
    bool fromAutosave = false;  // what is open was never saved
    bool viewsChanged = false;  // by a read-in or an autosave, behind the back of the application
    bool saveAs = false;        // saves make a new model at the job name of the moment
    bool saving = false, undoing = false, readingIn = false, numbering = false;
    std::string comment, revisionCode;  // for the next save
    bool commented = false;
};
State_s& state();

inline store::Store_c& db(int number = store::DB_MODEL) { return store::Db(number); }

void storeUsers();              // into the store, before a save
void storeReferenceVersions();  // the same: which versions of their files it was saved with
void storeEntries();            // and which sizes the catalogs had for its profiles

std::string metaText(const std::string& key);  // empty when there is none, or another kind of value

// Data that belongs to the open model and dies with it: perModel<Views_s>().handles
void whenClosed(void (*reset)());
void resetPerModel();
template <class T>
T& perModel() {
    static T& data = *new T;  // a host may end the process without closing the model: then it is closed when other static data is gone
    static const bool known = (whenClosed([] { data = T(); }), true);
    return known ? data : data;
}

struct Hooks_s {  // what "corpa/model/hooks.h" was given
    ::catalogs::ProfileCatalogs_i* profiles = nullptr;
    ::catalogs::MaterialCatalog_i* materials = nullptr;
    ::catalogs::BoltCatalog_i* bolts = nullptr;
    std::function<void(const std::string&)> sessionItem;
    PrintFn_t messages, errors;
    std::function<int(int)> solidError;
    std::function<int()> phaseStatus;
    MarkPoints_t popMarks, scribing;
    bool viewLog = true;
};
Hooks_s& hooks();

// The session log, or what SetPrintFunctions was given. Formats carry their line end.
void print(const char* format, ...) __attribute__((format(printf, 1, 2)));
void printError(const char* format, ...) __attribute__((format(printf, 1, 2)));

bool optionIsOn(const std::string& name);

}  // namespace model
