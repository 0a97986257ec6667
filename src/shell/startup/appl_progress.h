#pragma once

int applInitCancelLibrary();  // long operations show their progress in the main frame; 1
