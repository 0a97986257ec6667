/*
 * Gives the option and attribute functions fixed answers after passing their names to pendingCall.
 * Options and Attributes return null here, even after InitializeAttributes has returned true, so
 * callers must test the pointer. options.cpp defines three of these functions too; one program
 * can't link both.
 */
#include "ambra/attributes.h"
#include "ambra/options.h"
#include "fundora/pending_call.h"

bool environment::CreateOptions(OptionLevelEnum) { return pendingCall("environment::CreateOptions"), false; }
bool environment::DestructOptions(OptionLevelEnum) { return pendingCall("environment::DestructOptions"), false; }
environment::envOptions_c* environment::Options(OptionLevelEnum) { return pendingCall("environment::Options"), nullptr; }
bool environment::Initialize(std::function<void(int, const std::string&)>,
                             std::function<void(const std::string&, const std::string&, int)>) {
    return pendingCall("environment::Initialize"), true;
}
bool environment::InitializeAttributes(std::string_view, std::string_view, bool) {
    return pendingCall("environment::InitializeAttributes"), true;
}
void environment::FinalizeAttributes() { pendingCall("environment::FinalizeAttributes"); }
environment::envAttributes_c* environment::Attributes() { return pendingCall("environment::Attributes"), nullptr; }
