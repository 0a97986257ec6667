#pragma once

// The custom component editor. Nothing is open: 0.
int jointIsCustomComponentEditorOpen();
int jointGetEditedCustomComponentId();  // the instance that is edited
int jointGetEditedCustomComponentDefinition();
int jointGetKeptOldVersionInstance();  // an instance that stays as an older version made it
