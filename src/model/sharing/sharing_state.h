#pragma once

bool shrIsSharedModelWithRuntimeIds();
bool shrExcludeFromSharing(bool silent);  // true when the user was asked and wants to keep it, too
