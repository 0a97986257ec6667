#pragma once

int cmdMakeModelShareable();  // 1 it is
int cmdLaunchSharingChangeManager(const char* parameter);
int cmdCompareDatabases(const char* first, const char* second);  // 0
