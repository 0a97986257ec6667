#pragma once

// An autosave that does not stop the user: a snapshot of the model is written by a worker. Saving, opening and closing wait for it.

#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "corpa/store/record.h"

namespace model {

// While one lives, the Commit of an autosave writes the side files, starts the worker and answers true, without a result.
class AutosaveByWorker_c {
public:
    AutosaveByWorker_c();
    ~AutosaveByWorker_c();
    AutosaveByWorker_c(const AutosaveByWorker_c&) = delete;
    AutosaveByWorker_c& operator=(const AutosaveByWorker_c&) = delete;
};

bool IsAutosaveBeingWritten();
struct AutosaveOutcome_s {
    bool isSaved;
    std::string reason;  // why not
};
std::optional<AutosaveOutcome_s> TakeAutosaveOutcome();  // waits for the worker; once for each that was started

// Work that isn't stored yet and lies beside the model, as in the drawing that is open. Each autosave has it written, and the autosaved
// model alone gets the record that names its file. Null: there is none.
void SetUnstoredWorkWriter(std::function<std::shared_ptr<const store::Record_s>()>);

std::string LastFileProblem();  // in the system's words, why the last open or save failed; empty when it did not

}  // namespace model
