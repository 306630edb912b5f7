#pragma once

#include <tinyxml.h>

#include <string_view>

/// Reads XML that came from outside, and tells whether all of it was in order. TinyXML alone follows any nesting until
/// the stack ends; here what is nested too deeply leaves the document empty. After other damage the document holds what
/// came before it.
bool parseXml(TiXmlDocument &document, std::string_view text);
