#pragma once

// Fair and unpredictable: a value from 0 to below `count`, 0 when there is nothing to choose. Any thread.
int DrawBelow(int count);

// A value from `from` to `to`, both included, in whichever order they are given.
int DrawBetween(int from, int to);
