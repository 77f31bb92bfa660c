/*
 * Declares the one call that sets up widget types and hooks.
 */
#pragma once

void RegisterWidgets();
