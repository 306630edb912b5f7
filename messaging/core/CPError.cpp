/*
 * Looks up the wording once, when the error is made.
 */
#include "messaging/core/CPError.h"

#include "platform/base/Texts.h"

CPError::CPError(const CPErrorKind &kind) : CPError(kind.code, text(kind.key)) {}
