#pragma once

int jointIsCustomComponentEditorOpen();
