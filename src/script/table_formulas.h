// Lets the data tables compute the values that they show with the scripts of the formula space.
#pragma once

void connectTableFormulas(); // at the start, once
