#pragma once

#include <span>

// May this be done to these objects? Asks the user where it depends on him, and tells the running command how to go on (its transition
// case). Types as funCommandValidator_c of "corpa/model/checks.h"; code: its result code.
bool int_command_validator_Validate(int type, std::span<const int> objects, int& code);
