#pragma once

// The door for test drivers: a program that has loaded the library and logged in works it through an object of this class, on the thread
// of the user interface. See model_runs.h, object_operations.h, object_search.h, drawing_runs.h and session_logs.h for what each does.
//
// Calls answer 0 for success and 1 for failure. Where the last parameter is a pointer, the result stands there, and 0 says that it does.
// Arrays are a count and a pointer, both 0 before the call; free releases them.
//
// Members that do nothing are kept for drivers that call them, and answer 1: Pick, FreeSelectedObjects, FreeConnectionChildren,
// GetConnectionTimedOutCount, TouchObjects, SetValue, SetValueString, GetValueString.

class __attribute__((visibility("default"))) QzTestingApi {
public:
    // The model
    int OpenModel(const char* folder);
    int SaveModel(const char* unused);  // in its place
    int ExitProgram(int save);
    int Undo();
    int Numbering(int full, int renumberAll);
    int CreateSavepoint(int* savepoint);
    int RollbackToSavepoint(int savepoint);
    int DeleteSavepoint(int* savepoint);  // 0 afterwards
    int SetActiveAnalysis(const char* name, int* isFound);

    // Objects
    int Copy(int copies, double dx, double dy, double dz, int count, const int* ids);
    int Move(double dx, double dy, double dz, int count, const int* ids);
    int GetObjectType(int id, int* type);  // 1 part, 2 column, 3 connection, 4 another object
    int SelectAllObjects(const char* filter);
    int GetSelectedObjects(int* count, int** ids);  // 1 when there are none

    // Components
    int AutoConnect(int count, int* ids);
    int CreateConnection(const char* name, int main, int count, const int* others, int* component);
    int GetConnectionStatus(int id, int* status);  // 1 good, 2 warning, 3 error
    int GetConnectionChildren(int id, int* count, int** ids);
    int SetObjectParameterInt(int id, const char* name, int value);
    int SetObjectParameterDouble(int id, const char* name, double value);
    int SetObjectParameterString(int id, const char* name, const char* value);
    int SetJointParameterDefault(int id, const char* name);

    // Results
    int ClashCheck(int count, const int* ids, int* state);  // 1 it has run, 2 it could not
    int CreateSinglePartDrawings(int* isDone);              // of the selection, as the next two
    int CreateAssemblyDrawings(int* isDone);
    int CreateCastUnitDrawings(int* isDone);
    int CreateGADrawings(int* isDone);  // of all views
    int UpdateAllDrawings(int* isDone);
    int ExportAllDrawings(const char* layerFile, int format, int* isDone);  // 1: DXF
    int CreateDXFFiles(const char* layerFile, int keepSelection);
    int CreateNCFiles(int selectedOnly);  // with the settings that are marked in the dialog
    int CreateReport(const char* reportTemplate, int selectedOnly);
    int CreateReportEx(const char* reportTemplate, int* isDone);

    // Macros, commands by keyword, counters
    int RunMacro(const char* path, int* result);
    int MacroIsRunning(int* isRunning);
    int ExtendedCommand(const char* keyword, const char* argument, int* isKnown);
    int GetValue(const char* key, int* value, int* isKnown);  // the keys stand in the source

    int Pick(int, int);
    int FreeSelectedObjects(int* count, int** ids);
    int FreeConnectionChildren(int* count, int** ids);
    int GetConnectionTimedOutCount(int* count);
    int TouchObjects(int* count);
    int SetValue(const char* key, int value, int* isKnown);
    int SetValueString(const char* key, const char* value, int* isKnown);
    int GetValueString(const char* key, char** value, int* isKnown);
};
