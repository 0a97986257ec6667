#pragma once

void io_autosave_on_command();  // counts the commands, and saves after as many as the user has chosen
