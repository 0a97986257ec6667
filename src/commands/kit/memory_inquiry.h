#pragma once

// A developer's word: "allocators" logs the memory of all pools, "tables" those of the model, "delete_solids" drops its solids; they are
// made again when they are needed. Other words do nothing. 0.
int kit_memory_inquiry(const char* command);
