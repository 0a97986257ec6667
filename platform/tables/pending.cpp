#include "fundora/pending_call.h"
#include "tables/lexo.h"
#include "tables/memora.h"
#pragma GCC diagnostic ignored "-Wunused-parameter"

void dbv::AttachJournal(std::string_view, std::unique_ptr<Journal_i>) { pendingCall("dbv::AttachJournal"); }
void dbv::DetachJournal(std::string_view) { pendingCall("dbv::DetachJournal"); }
std::string dbv::GetVirtualDatabase() { return pendingCall("dbv::GetVirtualDatabase"), "Model"; }
std::string dbv::SetVirtualDatabase(std::string_view) { return pendingCall("dbv::SetVirtualDatabase"), ""; }
void dbv::Commit(std::string) { pendingCall("dbv::Commit"); }
bool dbv_createdatabase(std::string_view) { return pendingCall("dbv_createdatabase"), false; }
int dbv_undo(int) { return pendingCall("dbv_undo"), -1001; }
int dbv_getloginfo(int, int, int, dbv::LogInfo_s&) { return pendingCall("dbv_getloginfo"), -1001; }
int dbv_savepoint() { return pendingCall("dbv_savepoint"), 1; }
int dbv_clearlogtosavepoint(int) { return pendingCall("dbv_clearlogtosavepoint"), 0; }
int dbv_deletesavepoint(int) { return pendingCall("dbv_deletesavepoint"), 0; }
dbv::Phase_e dbv::CurrentPhase() { return pendingCall("dbv::CurrentPhase"), FirstTime; }
void dbv::LogChange(const std::string&, std::unique_ptr<LoggedChange_i>) { pendingCall("dbv::LogChange"); }
void dbv::ForgetChanges(const void*) { pendingCall("dbv::ForgetChanges"); }
bool dbv::RegisterRows(int, std::unique_ptr<RowSource_i>) { return pendingCall("dbv::RegisterRows"), false; }
dbv::RowSource_i* dbv::GetRows(int) { return pendingCall("dbv::GetRows"), nullptr; }
std::vector<std::string> dbv::ColumnTexts(int, std::string_view, std::string_view, std::string_view, std::string_view) {
    return pendingCall("dbv::ColumnTexts"), std::vector<std::string>();
}
std::string dbv_guidtostring(std::span<const std::byte, 16>) { return pendingCall("dbv_guidtostring"), ""; }
bool dbv_parseguidstring(std::string_view, std::span<std::byte, 16>) { return pendingCall("dbv_parseguidstring"), false; }
void dbv::SetDumpSource(std::string, std::function<void(DumpOutput_c&)>) { pendingCall("dbv::SetDumpSource"); }
bool dbv::DumpDatabase_c::Write(std::string_view) { return pendingCall("dbv::DumpDatabase_c::Write"), false; }
bool dbv::DumpDatabase_c::Write(std::string_view, std::string_view) { return pendingCall("dbv::DumpDatabase_c::Write"), false; }
bool dbd_definevirtualtable(const TableDefinition_s&) { return pendingCall("dbd_definevirtualtable"), false; }
Table_t* dbd_gettable(int) { return pendingCall("dbd_gettable"), nullptr; }
Index_t* dbd_getvirtualindexpointer(int, std::string_view) { return pendingCall("dbd_getvirtualindexpointer"), nullptr; }
bool dbv::CreateVirtualTable(std::string_view, int, int, int, int) { return pendingCall("dbv::CreateVirtualTable"), false; }
int dbv_writetable(ToolFile_c*, Table_t*) { return pendingCall("dbv_writetable"), -1; }
int dbv_readtableinmode(ToolFile_c*, Table_t*, int) { return pendingCall("dbv_readtableinmode"), -1; }
