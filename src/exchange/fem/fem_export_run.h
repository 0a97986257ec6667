#pragma once

#include <functional>
#include <string>

#include "exchange/api/output_file.h"
#include "exchange/fem/fem_database.h"

// The run of an export, from its parameters to the message at its end: the selected parts become an analysis model, `write` writes
// it and counts the members that it had to leave out; false: it has made some simpler, and told of them. A qzOutcome_e.
using femWriter_t = std::function<bool(fem_database_c&, const std::string& file, OutputFile_c&, int& left)>;
int fem_run_export(int macro, const femWriter_t& write);
std::string fem_left_to_others();  // sentences for the message of the last run: what is to be done in the other program

// The project, at the head of a file; each line begins with the sign of its comments.
std::string fem_project_lines(const std::string& comment);
