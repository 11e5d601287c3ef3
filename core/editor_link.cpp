#include "core/editor_link.h"

constinit YEditorLink EditorLink;
