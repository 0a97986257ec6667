// Operations whose module is not built yet.
#include "calvix/analysis.h"
#include "fundora/pending_call.h"

// clang-format off
bool analysis::AnalysisModel_i::Import() { return pendingCall("Import"), false; }
// The comma makes pendingCall run first; what the caller gets is the plain 0 after it.
int analysis::AnalysisModel_i::Import(int, const std::string&, const Ids_t&) { return pendingCall("Import"), 0; }
bool analysis::AnalysisModel_i::Export(int, const std::string&) { return pendingCall("Export"), false; }
// Callers get an empty pointer here, so they have to test it before they use it.
auto analysis::Analysis_i::CreateImporter() -> std::unique_ptr<Importer_i> { return pendingCall("CreateImporter"), std::unique_ptr<Importer_i>{}; }
int analysis::Analysis_i::InsertMemberEnd(int, int, const std::string&, int, int, int, double) { return pendingCall("InsertMemberEnd"), 0; }
