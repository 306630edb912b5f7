#pragma once

#include "app/basicdata/BasicData.h"
#include "app/common/VUDFileHelper.h"
#include "app/net/XGAsyncRequestManager.h"
#include "platform/ui/lists/ListView.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/NavigationController.h"
#include "tests/app/AppTest.h"
#include "tests/support/Screen.h"

/// A test of one screen, pushed for a student who is signed in.
class SignedInTest : public AppTest
{
protected:
    SignedInTest()
    {
        theme::setAnimated(false);
        settings.set(keys::token, service.signIn("13800000001"));
        settings.set(keys::uid, 10001);
        settings.set("homeGaide", "one");
        EXPECT_TRUE(basicdata::loadBase());
        window.setRoot(stack);
        window.show();
    }

    ~SignedInTest() override
    {
        hints::hide();
        api().cancelAllOperations();
    }

    /// The list of the screen that is seen.
    ListView *list() const { return stack->top()->findChild<ListView *>(); }

    UserDefaults &settings = VUDFileHelper::userDefaults();
    NavigationController *stack = new NavigationController(new ViewController);
};
