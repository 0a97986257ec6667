#pragma once

int glDeleteAllObjects();  // model objects and grid labels, from all views; how many
