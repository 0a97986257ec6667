/*
 * Sharing commands; shrRunOperation opens the change manager without a parameter.
 */
#pragma once

int cmdMakeModelShareable();  // 1 it is
int cmdLaunchSharingChangeManager(const char* parameter);
void cmdCompareDatabases(const char* first, const char* second);
