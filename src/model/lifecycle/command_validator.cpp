/*
 * Passes the objects and the operation type to the library's validator and lets the reasons it
 * collects decide the answer.
 */
#include "model/lifecycle/command_validator.h"

#include <memory>
#include <set>

#include "corpa/model/checks.h"
#include "fundora/log.h"
#include "model/components/validation_answers.h"

bool int_command_validator_Validate(int type, std::span<const int> objects, int& code) {
    const std::unique_ptr<funCommandValidator_c, void (*)(funCommandValidator_c*)> validator(funCommandValidator_c::CreateInstance(),
                                                                                             funCommandValidator_c::DeleteInstance);
    int result = -1;
    std::set<int> reasons;
    if (qzAssert(type >= 1 && type <= 6, "Unknown operation type")) validator->Validate(objects, type, result, reasons);
    // The result starts at -1, so a failed assert or a value outside 0 to 6 leaves the caller's
    // code untouched.
    if (result >= 0 && result <= 6) code = result;
    return validatorAnswerSplitCodes(reasons);
}
