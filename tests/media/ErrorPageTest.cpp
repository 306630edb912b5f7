/*
 * Checks that a few leading bytes suffice to tell a server's JSON or HTML answer from a real file.
 */
#include "media/errorPage.h"

#include <gtest/gtest.h>

using namespace std::string_literals;

TEST(ErrorPage, IsToldFromAFileByItsFirstBytes)
{
    // A byte order mark, line breaks and blanks before the markup are skipped; a lone brace counts
    // as JSON, one followed by a backslash does not.
    for (const std::string &page : {"{\"err_no\": 1000}"s, "{}"s, "[]"s, "null"s, "<!DOCTYPE html>"s,
                                    "\xef\xbb\xbf\r\n <br />\n<b>Warning</b>: mysql"s, "{"s})
        EXPECT_TRUE(isErrorPage(page)) << page;
    // A piece of an enciphered or packed file begins with any byte.
    for (const std::string &file : {""s, "%PDF-1.4\n"s, "PK\x03\x04"s, "#!AMR\n"s, "\xff\xd8\xff\xe0"s, "CWS\x07"s,
                                    "{\\rtf1\\ansi"s, "<\x9c\x01\x00\xd3"s, "{\x02\x7f"s})
        EXPECT_FALSE(isErrorPage(file)) << file;
}
