/*
 * Keeps one current listener behind a pointer that is never null: installing null puts the static
 * default back.
 */
#include "ui/ZelWidgetListener.h"

static ZelWidgetListener nobody;
static ZelWidgetListener* installed = &nobody;

ZelWidgetListener& ZelWidgetListener::get() { return *installed; }

void ZelWidgetListener::install(ZelWidgetListener* listener) { installed = listener ? listener : &nobody; }
