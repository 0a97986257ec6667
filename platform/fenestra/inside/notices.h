/*
 * Declares one-way announcements, which return nothing, and questions that bring something back:
 * an optional that may be empty, or a truth value.
 */
#pragma once

#include <functional>

#include "fenestra/observer.h"

// Telling the observers.

namespace fenestra {

// The attribute is null when the tree creates, deletes or moves an object.
void NotifyObject(Change_e change, int object, const char* attribute);
void NotifyValue(int field);
void NotifyFrame(FrameEvent_e event, const std::string& frame);
void NotifyFocus(const std::string& dialog, const std::string& field);
void NotifyCursor(int kind);
void NotifyOperation(const drive::Operation_s& operation);
void NotifyMissed();
void NotifyDisabledKey(const char* action);
std::optional<int> AskObservers(const Question_s& question);
std::optional<std::string> AskObservers(const FileRequest_s& request);
bool AskObservers(ChooserRequest_s& request);
bool PumpObservers(int milliseconds);  // true when a toolkit had input

}  // namespace fenestra
