/*
 * Turns a kind into an error by looking up its wording.
 */
#include "messaging/base/CPError.h"

#include "platform/base/Texts.h"

CPError::CPError(const CPErrorKind &kind) : CPError(kind.code, text(kind.key)) {}
