#pragma once

// The component that the user has chosen: how it takes its parts, and what it is.
int jointGetUserInputKind();
int jointGetUserComponentType();
