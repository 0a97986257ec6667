/*
 * Commands that dump databases, test model sharing and mark the log.
 */
#pragma once

int dump_command(const char* parameter);        // "silent", "DumpWriteGuids" …; 1
int test_model_sharing(const char* parameter);  // "CompactDbIds"; 1
int log_print_separator();                      // 1
