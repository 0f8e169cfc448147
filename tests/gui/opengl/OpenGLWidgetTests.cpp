/*
 * Turns, moves and zooms an OpenGL widget with mouse and wheel and checks its values, its events
 * and the matrix it draws with. CView copies the modelview matrix in DrawScene, so a test has to
 * let the GUI run before it reads the viewpoint. The log has one letter for each value told,
 * between b and e for the capture, and Take empties it. Matrices are written column by column, as
 * OpenGL stores them, so the translation is in elements 12 to 14.
 */
#include "gui/opengl/OpenGLWidget.h"

#include "tests/datamodel/EventLog.h"
#include "tests/support/Gui.h"

#include <gmock/gmock.h>

#include <cmath>
#include <memory>

#include "gui/opengl/OpenGL.h"

namespace {

using namespace Brisk;
using namespace Brisk::GUI;
using testing::FloatNear;
using testing::Pointwise;

// Keeps where the scene was drawn.
class CView : public OpenGL::COpenGLWidget {
public:
    std::vector<float> viewpoint = std::vector<float>(16);
    int shapes = 0;

private:
    void Reshape() override {
        // Only counts; the base class still has to do the real work.
        ++shapes;
        COpenGLWidget::Reshape();
    }
    void DrawScene() override { glGetFloatv(GL_MODELVIEW_MATRIX, viewpoint.data()); }
};

class OpenGLWidget : public testing::Test {
protected:
    OpenGLWidget() {
        // Odd sizes give the view a middle pixel, which is Center at (100, 50).
        view_->SetSize({201, 101});
        view_->SetDefaultTranslationZ(-2);
        view_->ResetView();
        EXPECT_TRUE(view_->Create(gui_.GetParent()));
        gui_.Run();
        // Watching starts only now, so what ResetView and Create set off is not in the log.
        log_.Watch(view_->GetTranslationXEvent(), 'x');
        log_.Watch(view_->GetTranslationYEvent(), 'y');
        log_.Watch(view_->GetTranslationZEvent(), 'z');
        log_.Watch(view_->GetRotationXEvent(), 'X');
        log_.Watch(view_->GetRotationYEvent(), 'Y');
        log_.Watch(view_->GetRotationZEvent(), 'Z');
        log_.Watch(view_->GetCapture().GetBeginCaptureEvent(), 'b');
        log_.Watch(view_->GetCapture().GetEndCaptureEvent(), 'e');
    }
    void Drag(CGui::Point from, CGui::Point to, const CGui::Modifiers& modifiers = {}) {
        gui_.Press(*view_, from, EMouseButton::Left, modifiers);
        gui_.Drag(*view_, to, EMouseButton::Left, modifiers);
        gui_.Release(*view_, to, EMouseButton::Left, modifiers);
    }

    CGui gui_;
    // Declared after gui_, so it is destroyed while the parent still exists.
    std::unique_ptr<CView> view_ = std::make_unique<CView>();
    DataModel::CEventLog log_;
};

constexpr CGui::Point Center(100, 50);

TEST_F(OpenGLWidget, DrawsTheSceneFromItsViewpoint) {
    EXPECT_STRNE(view_->GetVersion(), "");
    EXPECT_THAT(view_->viewpoint, testing::ElementsAre(1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, -2, 1));
    view_->SetTranslationX(0.5f);
    view_->SetRotationZ(90);
    view_->SetRotationZ(90);
    view_->SetYRatio(3);
    gui_.Run();
    EXPECT_EQ(log_.Take(), "xZ");
    EXPECT_FLOAT_EQ(view_->GetRotationZ(), 90);
    // The ratio scales y before the rotation is applied, so one unit along y ends up as 3 along x.
    // The second SetRotationZ changes nothing, hence a single Z in the log.
    const float expected[] = {0, -1, 0, 0, 3, 0, 0, 0, 0, 0, 1, 0, 0.5f, 0, -2, 1};
    EXPECT_THAT(view_->viewpoint, Pointwise(FloatNear(1e-6f), expected));
}

TEST_F(OpenGLWidget, TakesEachNewSizeOnce) {
    const int before = view_->shapes;
    view_->SetPosition({5, 5});
    EXPECT_EQ(view_->shapes, before);
    view_->SetSize({100, 100});
    // The count is read without running the GUI, so Reshape has to happen within SetSize.
    EXPECT_EQ(view_->shapes, before + 1);
}

TEST_F(OpenGLWidget, MayBeMadeCurrentBeforeItIsDrawn) {
    CView view;
    view.MakeCurrent();
    view.SetSize({20, 10});
    ASSERT_TRUE(view.Create(gui_.GetParent()));
    EXPECT_STRNE(view.GetRenderer(), "");
    view.MakeCurrent();
    view.ClearCurrent();
}

TEST_F(OpenGLWidget, ComesCloserWithTheWheel) {
    // A notch moves the scene by 0.3, and with Shift by a tenth of that. The results stay between
    // -10 and 0: -9.9 - 0.3 would be -10.2 and becomes -10, and -0.1 + 0.3 would be 0.2 and
    // becomes 0.
    const struct {
        float from;
        int notches;
        CGui::Modifiers modifiers;
        float to;
    } cases[] = {{-2, 1, {}, -2.3f},
                 {-2, -2, {}, -1.4f},
                 {-2, 1, {EModifier::Shift}, -2.03f},
                 {-9.9f, 1, {}, -10},
                 {-0.1f, -1, {}, 0}};
    for (const auto& c : cases) {
        view_->SetTranslationZ(c.from);
        log_.Take();
        gui_.Wheel(*view_, Center, c.notches, c.modifiers);
        EXPECT_FLOAT_EQ(view_->GetTranslationZ(), c.to);
        EXPECT_EQ(log_.Take(), "bze");
    }
    // The last case left the distance at 0. The capture still begins and ends, but no z is told.
    gui_.Wheel(*view_, Center, -1);
    EXPECT_EQ(log_.Take(), "be") << "as close as can be";
}

TEST_F(OpenGLWidget, TurnsLikeABall) {
    // From the middle to the right edge is half the width, which makes a quarter turn.
    Drag(Center, {201, 50});
    gui_.Run();
    EXPECT_EQ(log_.Take(), "bXYZe");
    // What was in front is at the right.
    const float toTheRight[] = {0, 0, -1, 0, 0, 1, 0, 0, 1, 0, 0, 0, 0, 0, -2, 1};
    EXPECT_THAT(view_->viewpoint, Pointwise(FloatNear(0.03f), toTheRight));

    // Where two of the angles mean the same there is no jump.
    for (const float right : {90.0f, -90.0f}) {
        // With Y at 90 or -90 degrees, X and Z turn about the same axis. The two pixels of the
        // drag must change the matrix, but only a little.
        view_->SetRotationX(20);
        view_->SetRotationY(right);
        view_->SetRotationZ(0);
        gui_.Run();
        // A copy, because the next DrawScene overwrites viewpoint.
        const std::vector<float> before = view_->viewpoint;
        Drag(Center, {100, 48});
        gui_.Run();
        EXPECT_NE(view_->viewpoint, before);
        EXPECT_THAT(view_->viewpoint, Pointwise(FloatNear(0.05f), before));
    }

    // The whole way round.
    view_->ResetView();
    // Half the height is a quarter turn, so four drags lead back to the start.
    for (int i = 0; i < 4; ++i)
        Drag(Center, {100, 0});
    gui_.Run();
    const float start[] = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, -2, 1};
    EXPECT_THAT(view_->viewpoint, Pointwise(FloatNear(0.05f), start));
}

TEST_F(OpenGLWidget, MovesWithTheMouse) {
    view_->SetTranslationZ(-5);
    view_->SetRotationX(40);
    log_.Take();
    Drag({20, 30}, {70, 10}, {EModifier::Control});
    EXPECT_EQ(log_.Take(), "bxye");
    // At this distance the view is as high as this.
    const double pixel = 2 * 5 * std::tan(22.5 * 3.14159265358979 / 180) / 101;
    EXPECT_NEAR(view_->GetTranslationX(), 50 * pixel, 1e-4);
    EXPECT_NEAR(view_->GetTranslationY(), 20 * pixel, 1e-4);
    EXPECT_FLOAT_EQ(view_->GetRotationX(), 40);

    gui_.Drag(*view_, Center);
    EXPECT_EQ(log_.Take(), "") << "no button went down here";
    view_->SetSize({1, 101});
    Drag({0, 0}, {0, 50});
    EXPECT_EQ(log_.Take(), "be") << "too narrow";
}

TEST_F(OpenGLWidget, GoesBackToTheBeginning) {
    view_->SetDefaultRotationY(30);
    view_->SetTranslationX(4);
    log_.Take();
    // The second round starts from the defaults and still expects all six letters, so a reset
    // tells each value even if it stays the same.
    for (int i = 0; i < 2; ++i) {
        gui_.Click(*view_, Center, EMouseButton::Right);
        EXPECT_EQ(log_.Take(), "bxyzXYZe");
        EXPECT_EQ(view_->GetTranslationX(), 0);
        EXPECT_FLOAT_EQ(view_->GetRotationY(), 30);
    }
}

TEST(OpenGLWidgetInAnEditor, MayEndWhileItIsTurned) {
    CGui gui;
    auto view = std::make_unique<CView>();
    view->SetSize({100, 100});
    ASSERT_TRUE(view->Create(gui.GetParent()));
    gui.Run();
    // Runs inside Drag, in the middle of the widget's own event. The widget must not touch itself
    // after telling its rotation, and there is nothing left to release.
    System::CCall close([&] { view.reset(); });
    view->GetRotationXEvent().Connect(close);
    gui.Press(*view, {50, 50});
    gui.Drag(*view, {70, 50});
    EXPECT_FALSE(view);
}

} // namespace
