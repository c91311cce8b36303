#include "ui/zel_widget_listener.h"

static ZelWidgetListener nobody;
static ZelWidgetListener* installed = &nobody;

ZelWidgetListener& ZelWidgetListener::get() { return *installed; }

void ZelWidgetListener::install(ZelWidgetListener* listener) { installed = listener ? listener : &nobody; }
