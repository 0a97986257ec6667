/*
 * Declares the sharing commands, each of which returns an int.
 */
#pragma once

int cmdMakeModelShareable();
int cmdLaunchSharingChangeManager(const char* parameter);
int cmdCompareDatabases(const char* first, const char* second);  // 0
