/*
 * Draws 3D objects in OpenGL's feedback mode and checks the lines and polygon corners that come
 * back instead of pixels. The fixture creates a viewer for its context, and Draw turns the stream
 * of tokens into Shapes, converted back into the coordinates of the object. At and Colored compare
 * place and colour of a corner with a small tolerance. CEventLog shows which changes an object has
 * told its parents.
 */
#include "gui/opengl/3DGraphs.h"
#include "gui/opengl/3DObjectViewer.h"
#include "math/Constant.h"
#include "tests/datamodel/EventLog.h"
#include "tests/gui/widgets/Graphs.h"
#include "tests/support/Gui.h"

#include <gmock/gmock.h>

#include <array>
#include <climits>
#include <cmath>

#include "gui/opengl/OpenGL.h"

namespace {

using namespace Brisk;
using namespace Brisk::GUI::OpenGL;
using namespace Brisk::DataModel;
using namespace Brisk::DataModel::GUIWidgets;

// Place, then colour with opacity.
using Vertex = std::array<float, 7>;

// Holds what one Draw sent. The corners of all polygons lie in one list, so a test can look for a
// corner but not tell which polygon it came from.
struct Shapes {
    std::vector<std::array<Vertex, 2>> lines;
    // Some systems cut a quad into triangles.
    double quads = 0;
    std::vector<Vertex> corners;
};

class Objects3D : public testing::Test {
protected:
    Objects3D() {
        viewer_.SetSize({100, 100});
        viewer_.Create(gui_.GetParent());
        gui_.Run();
    }

    // What the object sends, in its own coordinates, as long as they lie between -10 and 10.
    Shapes Draw(I3DObject& object) {
        // Room for 2^20 = 1048576 floats. A quad takes a token, a count and 4 * 7 floats, 30 in
        // all, so the largest surface here, 127 * 127 quads, needs 483870, or 741934 if each is
        // cut into two triangles.
        std::vector<float> data(1 << 20);
        viewer_.MakeCurrent();
        glViewport(0, 0, 100, 100);
        glMatrixMode(GL_PROJECTION);
        glPushMatrix();
        glLoadIdentity();
        // 20 units on 100 pixels make 5 pixels a unit. Near and far are swapped so that depth
        // grows with z: z = 3 gives 0.65, and read turns it back with 0.65 * 20 - 10 = 3.
        glOrtho(-10, 10, -10, 10, 10, -10);
        glMatrixMode(GL_MODELVIEW);
        glLoadIdentity();
        // The buffer has to be set before feedback mode begins, as OpenGL refuses it afterwards.
        glFeedbackBuffer(static_cast<int>(data.size()), GL_3D_COLOR, data.data());
        glRenderMode(GL_FEEDBACK);
        object.Draw();
        // Leaving feedback mode returns the number of floats written, or a negative number if they
        // did not fit. In that case the loop below does not run and the shapes stay empty.
        const int count = glRenderMode(GL_RENDER);
        glMatrixMode(GL_PROJECTION);
        glPopMatrix();
        viewer_.ClearCurrent();
        EXPECT_GE(count, 0) << "too much";

        Shapes shapes;
        const float* next = data.data();
        // Takes one vertex and moves next behind it. It undoes the viewport and the projection, so
        // x = 55 becomes 55 / 5 - 10 = 1, and leaves the four colour values alone.
        const auto read = [&next] {
            Vertex vertex;
            std::copy(next, next + vertex.size(), vertex.begin());
            next += vertex.size();
            vertex[0] = vertex[0] / 5 - 10;
            vertex[1] = vertex[1] / 5 - 10;
            vertex[2] = vertex[2] * 20 - 10;
            return vertex;
        };
        while (next < data.data() + count) {
            const float token = *next++;
            // A line that restarts the stipple pattern has a token of its own, but the same two
            // vertices follow.
            if (token == GL_LINE_TOKEN || token == GL_LINE_RESET_TOKEN) {
                const Vertex from = read();
                shapes.lines.push_back({from, read()});
            } else if (token == GL_POLYGON_TOKEN) {
                const int corners = static_cast<int>(*next++);
                // Counts a polygon of n corners as (n - 2) / 2 quads: a quad gives 1 and a
                // triangle 0.5, so the sum is the same whether or not quads were cut.
                shapes.quads += (corners - 2) / 2.0;
                for (int i = 0; i < corners; ++i)
                    shapes.corners.push_back(read());
            } else {
                // The length of what follows an unknown token is not known either, so reading
                // cannot go on.
                ADD_FAILURE() << "unexpected token";
                break;
            }
        }
        return shapes;
    }

    CGui gui_;
    // Must be declared before viewer_, which is built from it.
    C3DCompositeObject* const root_ = new C3DCompositeObject;
    CGUI3DObjectViewer viewer_{root_};
};

// Adds up the three deviations and wants less than 0.001 in total. The colour is not looked at.
testing::Matcher<Vertex> At(float x, float y, float z) {
    return testing::Truly([=](const Vertex& v) {
        return std::fabs(v[0] - x) + std::fabs(v[1] - y) + std::fabs(v[2] - z) < 1e-3;
    });
}

// Feedback gives colours from 0 to 1, so a component set as 255 is expected as 1.
testing::Matcher<Vertex> Colored(float red, float green, float blue, float opacity) {
    return testing::Truly([=](const Vertex& v) {
        return std::fabs(v[3] - red) + std::fabs(v[4] - green) + std::fabs(v[5] - blue) +
                   std::fabs(v[6] - opacity) <
               1e-3;
    });
}

TEST_F(Objects3D, TellChangesThatCanBeSeen) {
    auto* const group = new C3DCompositeObject;
    auto* const child = new C3DCompositeObject;
    CEventLog log;
    log.Watch(root_->GetChangeEvent(), 'r');
    root_->AddChild(group);
    EXPECT_EQ(log.Take(), "r");
    group->AddChild(child);
    EXPECT_EQ(log.Take(), "r");

    child->SetOpacity(0.5f);
    // Sets the same opacity again and tells nothing, hence two letters for three calls.
    child->SetOpacity(0.5f);
    child->SetTranslation(1, 2, 3);
    EXPECT_EQ(log.Take(), "rr");
    child->SetVisible(false);
    EXPECT_EQ(log.Take(), "r");
    // The child is hidden at this point, so its opacity makes no visible difference.
    child->SetOpacity(1);
    EXPECT_EQ(log.Take(), "");
    child->SetVisible(true);
    group->SetVisible(false);
    EXPECT_EQ(log.Take(), "rr");
    child->SetVisible(false);
    EXPECT_EQ(log.Take(), "") << "in a hidden group";
}

TEST_F(Objects3D, AreDrawnInTheirParents) {
    System::CCall line([] {
        glBegin(GL_LINES);
        glVertex3f(0, 0, 0);
        glVertex3f(1, 0, 0);
        glEnd();
    });
    auto* const outer = new C3DGLScriptObject(&line);
    auto* const inner = new C3DGLScriptObject(&line);
    root_->AddChild(outer);
    outer->AddChild(inner);
    outer->SetTranslation(0, 2, 0);
    inner->SetTranslation(0, 0, 3);
    const auto at = [](float y, float z) { return testing::ElementsAre(At(0, y, z), At(1, y, z)); };
    EXPECT_THAT(Draw(*root_).lines, testing::ElementsAre(at(2, 0), at(2, 3)));
    // Takes away only what outer draws itself. Its translation still counts, and the inner line
    // stays at y = 2.
    outer->Disconnect();
    EXPECT_THAT(Draw(*root_).lines, testing::ElementsAre(at(2, 3)));
    inner->SetVisible(false);
    EXPECT_THAT(Draw(*root_).lines, testing::IsEmpty());
}

TEST_F(Objects3D, ShowASurface) {
    CTestSurface surface([](double x, double y) { return 4 * x + y - 1; });
    CTestCurve curve([](double x) { return x; });
    C3DCompositeObject group;
    auto* const object = new C3DColorSurface(surface);
    group.AddChild(object);
    // Without a set number of positions there are 128 along each axis, which leaves 127 quads
    // between them.
    EXPECT_EQ(Draw(group).quads, 127 * 127);

    object->SetLowColor({255, 0, 0});
    object->SetHighColor({255, 255, 255});
    object->SetOpacity(0.5f);
    object->GetSurfaceViewer().GetXAxisConfig().SetPositionsCount(3);
    object->GetSurfaceViewer().GetYAxisConfig().SetPositionsCount(2);
    const Shapes shapes = Draw(group);
    EXPECT_EQ(shapes.quads, 2);
    // The colour stops where the range does.
    const auto red = Colored(1, 0, 0, 0.5f), white = Colored(1, 1, 1, 0.5f);
    // Three x positions and two y positions give six corners and two quads. The height is 4 * x +
    // y - 1, so it runs from -1 at the origin to 4 at (1, 1). Heights up to 0 have the low colour
    // and those from 1 on the high one.
    for (const auto& corner :
         {AllOf(At(0, 0, -1), red), AllOf(At(0, 1, 0), red), AllOf(At(0.5f, 0, 1), white),
          AllOf(At(0.5f, 1, 2), white), AllOf(At(1, 0, 3), white), AllOf(At(1, 1, 4), white)})
        EXPECT_THAT(shapes.corners, testing::Contains(corner));

    CEventLog log;
    log.Watch(group.GetChangeEvent(), 'r');
    surface.SetValue(Math::CConstantBinaryFunction(0.5));
    object->SetDrawStyle(E3DDrawStyle::Wireframe);
    object->SetDrawStyle(E3DDrawStyle::Wireframe);
    // The new values and the first change of style each tell one change; the repeated style tells
    // none.
    EXPECT_EQ(log.Take(), "rr");
    // What comes after it is solid again.
    auto* const after = new C3DXYZCurves(curve, curve);
    after->SetSampleCount(2);
    group.AddChild(after);
    // Two samples make a ribbon of one quad, and the wireframe surface adds none. If its style
    // leaked into the ribbon, the count would be 0.
    EXPECT_EQ(Draw(group).quads, 1);

    // A single position leaves nothing to span a quad, so the surface sends no lines at all.
    object->GetSurfaceViewer().GetXAxisConfig().SetPositionsCount(1);
    EXPECT_TRUE(Draw(*object).lines.empty());
}

TEST_F(Objects3D, ShowAGrid) {
    const CParamInfo axis = MakeAxis(0, 1);
    C3DGrid grid(axis, axis, axis);
    const auto lines = Draw(grid).lines;
    // There are 11 positions on each axis, in steps of 0.1, and each axis draws its lines in two
    // planes: 3 * 2 * 11.
    ASSERT_EQ(lines.size(), 6u * 11);
    EXPECT_THAT(lines, testing::Contains(testing::ElementsAre(At(0.3f, 0, 0), At(0.3f, 1, 0))));
    EXPECT_THAT(lines, testing::Contains(testing::ElementsAre(At(0, 0, 1), At(1, 0, 1))));

    grid.GetYConfig().SetPositionsCount(3);
    EXPECT_EQ(Draw(grid).lines.size(), 2u * (11 + 3 + 11));
    // One axis with a single position is enough to make the whole grid vanish.
    grid.GetYConfig().SetPositionsCount(1);
    EXPECT_TRUE(Draw(grid).lines.empty());
}

// From 20 to 20000, with a default value that has no place there.
TEST_F(Objects3D, ShowALogarithmicGrid) {
    const CParamInfo frequency = MakeAxis(20, 20000, 0), axis = MakeAxis(0, 1, 0.45);
    C3DGrid grid(frequency, axis, axis);
    grid.GetXConfig().SetLogarithmic(true);
    const auto lines = Draw(grid).lines;
    // Those on the other axes begin at their default values.
    EXPECT_EQ(lines.size(), 2u * (11 + 10 + 10));
    EXPECT_THAT(lines, testing::Contains(testing::ElementsAre(At(0, 0.05f, 0.45f), At(1, 0.05f, 0.45f))));
}

TEST_F(Objects3D, ShowTwoCurves) {
    CTestCurve x([](double position) { return position; });
    CTestCurve y([](double position) { return 1 - position; }, MakeAxis(0, 1), MakeAxis(0, 1, 0.5));
    C3DXYZCurves curves(x, y);
    curves.SetColor({0, 255, 0});
    // The samples lie at positions 0, 0.5 and 1. The first point is x = 0, y = 1 - 0 = 1, z = 0,
    // and three points make two lines.
    curves.SetSampleCount(3);
    const Shapes shapes = Draw(curves);
    EXPECT_THAT(shapes.lines, testing::ElementsAre(testing::ElementsAre(At(0, 1, 0), At(0.5f, 0.5f, 0.5f)),
                                                   testing::ElementsAre(At(0.5f, 0.5f, 0.5f), At(1, 0, 1))));
    EXPECT_THAT(shapes.lines[0], testing::Each(Colored(0, 1, 0, 1)));
    // The ribbon to the line of the default values.
    EXPECT_EQ(shapes.quads, 2);
    for (const auto& corner :
         {At(0, 0.5f, 0), At(0, 0.5f, 1), At(0, 1, 0), At(0.5f, 0.5f, 0.5f), At(1, 0, 1)})
        EXPECT_THAT(shapes.corners, testing::Contains(corner));
    // The line itself is opaque, as checked above, while its ribbon has half that opacity.
    EXPECT_THAT(shapes.corners, testing::Each(Colored(0, 1, 0, 0.5f)));
    curves.SetSampleCount(1);
    EXPECT_TRUE(Draw(curves).lines.empty());
}

// Axes with more positions than anybody could see, or that begin at the other end of the world.
TEST_F(Objects3D, DrawOnlySoMuch) {
    const CParamInfo axis = MakeAxis(0, 1);
    for (const double value : {0.0, 1e300, -1e300}) {
        const CParamInfo shifted = MakeAxis(0, 1, value);
        C3DGrid grid(shifted, axis, axis);
        // With the default value 0 the count is as large as an int can be. With the others it is
        // -1, and the default value lies far outside the range from 0 to 1.
        grid.GetXConfig().SetPositionsCount(value == 0 ? INT_MAX : -1);
        grid.GetYConfig().SetZoom(1e12);
        // Allows fewer than 2100 lines on average for each axis in each of its two planes.
        EXPECT_LT(Draw(grid).lines.size(), 2u * 3 * 2100);
    }

    CTestSurface surface([](double x, double) { return x; });
    C3DColorSurface object(surface);
    object.GetSurfaceViewer().GetXAxisConfig().SetPositionsCount(INT_MAX);
    object.GetSurfaceViewer().GetYAxisConfig().SetPositionsCount(2);
    const Shapes shapes = Draw(object);
    EXPECT_LT(shapes.quads, 2100);
    // The corner at x = 1 has to be there, so a limit may widen the steps but not cut the surface
    // short.
    EXPECT_THAT(shapes.corners, testing::Contains(At(1, 1, 1))) << "to the end";
}

} // namespace
