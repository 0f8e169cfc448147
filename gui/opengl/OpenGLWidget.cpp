/*
 * Holds the viewpoint of a scene, draws the scene from it and lets the mouse change it. New values
 * of the viewpoint go through Apply, which stores them, asks for a redraw and notifies; Render
 * later builds the matrix from what is stored. A drag works backwards, from points of the window
 * to the space of the eye, through the projection that Reshape has left in the context, so Reshape
 * must have run before. Listeners may end the widget, so code that still needs it after an event
 * asks a watch first.
 */
#include "gui/opengl/OpenGLWidget.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "gui/opengl/OpenGL.h"

namespace Brisk::GUI::OpenGL {
namespace {

constexpr double Pi = 3.14159265358979323846;

struct CVector {
    double x = 0;
    double y = 0;
    double z = 0;
};

double Dot(const CVector& a, const CVector& b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
// Right-handed: X and Y give Z. For two vectors of length 1 the result is as long as the sine of
// the angle between them.
CVector Cross(const CVector& a, const CVector& b) {
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}
CVector operator+(const CVector& a, const CVector& b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
CVector operator*(const CVector& v, double factor) { return {v.x * factor, v.y * factor, v.z * factor}; }

// False for what is too short to have a direction.
bool Normalize(CVector& v) {
    constexpr double shortest = 4.37114e-5;
    const double length = std::sqrt(Dot(v, v));
    // What is too short becomes zero, which also avoids a division by 0. {3, 4, 0} has length 5
    // and becomes {0.6, 0.8, 0}.
    v = length > shortest ? v * (1 / length) : CVector();
    return length > shortest;
}

// The directions of the scene's axes in the view, one after the other, as OpenGL reads matrices.
using CRotation = float[16];

// Turns the scene about Z first, then Y, then X, each clockwise when seen from the positive end of
// the axis: with rz at 90 degrees and the others at 0, the scene's X axis points along -Y in the
// view.
void GetRotation(CRotation& m, float rx, float ry, float rz) {
    const float cx = std::cos(rx), sx = std::sin(rx);
    const float cy = std::cos(ry), sy = std::sin(ry);
    const float cz = std::cos(rz), sz = std::sin(rz);
    const CRotation rotation = {cz * cy,
                                cz * sy * sx - sz * cx,
                                cz * sy * cx + sz * sx,
                                0,
                                sz * cy,
                                sz * sy * sx + cz * cx,
                                sz * sy * cx - cz * sx,
                                0,
                                -sy,
                                cy * sx,
                                cy * cx,
                                0,
                                0,
                                0,
                                0,
                                1};
    std::copy(std::begin(rotation), std::end(rotation), m);
}

// The angles that give the rotation. Where the Y axis has turned by a right angle, the other two axes turn
// the same way and X takes it all.
CVector GetAngles(const CRotation& m) {
    // Here the cosine of the Y angle is 0, and so are the elements that tell X from Z otherwise.
    // Angles of 30, -90 and 20 degrees come back as 50, -90 and 0, the same rotation. The test
    // also catches values rounded beyond 1, for which asin has no result.
    if (std::fabs(m[8]) >= 1) {
        const double sign = m[8] > 0 ? 1 : -1;
        return {std::atan2(-sign * m[1], -sign * m[2]), -sign * Pi / 2, 0};
    }
    // Y comes out between -90 and 90 degrees. 120 about Y alone becomes 60, with half a turn about
    // both X and Z.
    return {std::atan2(m[9], m[10]), -std::asin(double{m[8]}), std::atan2(m[4], m[0])};
}

// Turns a direction about an axis of length 1.
CVector Turn(const CVector& v, const CVector& axis, double angle) {
    // Rodrigues' formula. A quarter turn of {1, 0, 0} about {0, 0, 1} gives {0, 1, 0}; an axis of
    // another length would distort the result.
    const double c = std::cos(angle);
    return v * c + Cross(axis, v) * std::sin(angle) + axis * (Dot(axis, v) * (1 - c));
}

} // namespace

float COpenGLWidget::ToDegrees(float radians) {
    // The last factor is 1 / Pi. Since radians are what is kept, degrees may come back with
    // slightly different last digits.
    return static_cast<float>(double{radians * 180.0f} * 0.3183098861837907);
}

float COpenGLWidget::ToRadians(float degrees) { return static_cast<float>(degrees * 0.017453292519943295); }

void COpenGLWidget::Set(CViewValue& target, float value) {
    // Without a change there is neither a redraw nor an event, so listeners that set each other's
    // values come to rest.
    if (target.value != value) Apply({{target, value}});
}

void COpenGLWidget::Apply(std::initializer_list<CChange> changes) {
    // All are stored before the first event, so a listener to one value already reads the new ones
    // of the others.
    for (const CChange& change : changes)
        change.target.value = change.value;
    Redraw();
    const Core::CLifetime::CWatch watch(lifetime_);
    for (const CChange& change : changes) {
        change.target.changedEvent.Notify();
        // The remaining targets are members of the widget and are gone with it.
        if (watch.IsOver()) return;
    }
}

void COpenGLWidget::SetRatio(int axis, float ratio) {
    if (ratios_[axis] == ratio) return;
    // Ratios are not part of the viewpoint: they have no event, and ResetView leaves them alone.
    ratios_[axis] = ratio;
    Redraw();
}

void COpenGLWidget::ResetView() {
    const auto reset = [](CViewValue& value) { return CChange{value, value.defaultValue}; };
    Apply({reset(translation_[0]), reset(translation_[1]), reset(translation_[2]), reset(rotation_[0]),
           reset(rotation_[1]), reset(rotation_[2])});
}

void COpenGLWidget::Reshape() {
    const Core::C2DSize size = GetSize();
    glViewport(0, 0, size.width, size.height);
    glMatrixMode(GL_PROJECTION);
    // gluPerspective multiplies the current matrix, so without this each resize would add to the
    // last one.
    glLoadIdentity();
    // The view is 45 degrees high, and its width follows the window: 800 by 400 shows twice as
    // much across as upwards. What is nearer than 0.1 or farther than 100 is cut off. A height of
    // 0 counts as 1, to keep the division valid.
    gluPerspective(45, static_cast<float>(size.width) / static_cast<float>(std::max(size.height, 1)), 0.1f,
                   100);
    glMatrixMode(GL_MODELVIEW);
    glLoadIdentity();
    glClearDepth(1);
    // Of two things at the same depth, the one drawn later is seen.
    glDepthFunc(GL_LEQUAL);
    glClearColor(0, 0, 0, 0);
    // Smoothed lines and points need this as well, since their edges fade by alpha.
    glBlendFunc(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA);
    glShadeModel(GL_SMOOTH);
    for (const GLenum hint :
         {GL_PERSPECTIVE_CORRECTION_HINT, GL_LINE_SMOOTH_HINT, GL_POLYGON_SMOOTH_HINT, GL_POINT_SMOOTH_HINT})
        glHint(hint, GL_NICEST);
    for (const GLenum feature :
         {GL_DEPTH_TEST, GL_BLEND, GL_LINE_SMOOTH, GL_POINT_SMOOTH, GL_POLYGON_SMOOTH, GL_MULTISAMPLE})
        glEnable(feature);
}

void COpenGLWidget::Render() {
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
    glMatrixMode(GL_MODELVIEW);
    glPushMatrix();
    glLoadIdentity();
    // OpenGL applies the last call first: the scene is stretched along its own axes, then turned
    // about its origin, then moved. So turning never shifts the origin in the view.
    glTranslatef(translation_[0].value, translation_[1].value, translation_[2].value);
    CRotation rotation;
    GetRotation(rotation, rotation_[0].value, rotation_[1].value, rotation_[2].value);
    glMultMatrixf(rotation);
    glScalef(ratios_[0], ratios_[1], ratios_[2]);
    DrawScene();
    glPopMatrix();
}

void COpenGLWidget::DrawScene() {
    static constexpr float red[] = {1, 0, 0}, green[] = {0, 1, 0}, blue[] = {0, 0, 1};

    glTranslatef(-1.5f, 0, 0);
    glBegin(GL_TRIANGLES);
    constexpr float base[][3] = {{-1, -1, 1}, {1, -1, 1}, {1, -1, -1}, {-1, -1, -1}};
    for (int i = 0; i < 4; ++i) {
        glColor3fv(red);
        glVertex3f(0, 1, 0);
        // The modulo closes the ring: the last side joins corners 3 and 0. Neighbours alternate
        // between blue and green, so adjoining sides agree on the colour of their common corner.
        for (const int corner : {i, (i + 1) % 4}) {
            glColor3fv(corner % 2 ? blue : green);
            glVertex3fv(base[corner]);
        }
    }
    glEnd();

    struct CFace {
        float color[3];
        float corners[4][3];
    };
    static constexpr CFace cube[] = {
        {{0, 1, 0}, {{1, 1, -1}, {-1, 1, -1}, {-1, 1, 1}, {1, 1, 1}}},
        {{1, 0.5f, 0}, {{1, -1, 1}, {-1, -1, 1}, {-1, -1, -1}, {1, -1, -1}}},
        {{1, 0, 0}, {{1, 1, 1}, {-1, 1, 1}, {-1, -1, 1}, {1, -1, 1}}},
        {{1, 1, 0}, {{1, -1, -1}, {-1, -1, -1}, {-1, 1, -1}, {1, 1, -1}}},
        {{0, 0, 1}, {{-1, 1, 1}, {-1, 1, -1}, {-1, -1, -1}, {-1, -1, 1}}},
        {{1, 0, 1}, {{1, 1, -1}, {1, 1, 1}, {1, -1, 1}, {1, -1, -1}}},
    };
    // From -1.5 to 1.5. Render's glPopMatrix undoes both moves.
    glTranslatef(3, 0, 0);
    glBegin(GL_QUADS);
    for (const CFace& face : cube) {
        glColor3fv(face.color);
        for (const auto& corner : face.corners)
            glVertex3fv(corner);
    }
    glEnd();
}

// How the context projects the scene, without the viewpoint.
struct COpenGLWidget::CMouseTarget::CProjection {
    explicit CProjection(COpenGLWidget& widget) {
        // The queries below read the state of the current context.
        widget.MakeCurrent();
        glGetIntegerv(GL_VIEWPORT, viewport);
        glGetDoublev(GL_PROJECTION_MATRIX, projection);
        widget.ClearCurrent();
    }

    // False for a point in the plane of the eye.
    bool Project(const CVector& point, double& x, double& y) const {
        double depth;
        return gluProject(point.x, point.y, point.z, view, projection, viewport, &x, &y, &depth);
    }

    // The point at this distance that lies under one of the window.
    bool Unproject(Core::C2DPoint point, double z, CVector& result) const {
        CVector front, back;
        // The y of the window goes in counted from the top, so the result is upside down; Pan
        // allows for that in its sign.
        if (!gluUnProject(point.x, point.y, 0, view, projection, viewport, &front.x, &front.y, &front.z) ||
            !gluUnProject(point.x, point.y, 1, view, projection, viewport, &back.x, &back.y, &back.z))
            return false;
        result = {0, 0, z};
        // Goes along the line from the near to the far plane. With these at -0.1 and -100, a z of
        // -5 lies 4.9 / 99.9 of the way, about 0.05.
        if (front.z != back.z) result = front + (back + front * -1) * ((front.z - z) / (front.z - back.z));
        return std::isfinite(result.x) && std::isfinite(result.y);
    }

    // The identity, so points are in the space of the eye, where the translation is the place of
    // the scene's origin.
    static constexpr double view[16] = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};
    double projection[16] = {};
    int viewport[4] = {};
};

void COpenGLWidget::CMouseTarget::OnLeftButtonDown(const IMouseEvent& event) {
    lastPoint_ = event.GetPosition();
    dragging_ = true;
    // Comes last, as a listener may end the widget and this target with it.
    widget_.capture_.BeginCapture();
}

void COpenGLWidget::CMouseTarget::OnLeftButtonUp(const IMouseEvent&) {
    dragging_ = false;
    widget_.capture_.EndCapture();
}

void COpenGLWidget::CMouseTarget::OnRightButtonDown(const IMouseEvent&) {
    const Core::CLifetime::CWatch watch(widget_.lifetime_);
    // The capture encloses the reset, so its listeners see it as a move by the user.
    widget_.capture_.BeginCapture();
    if (!watch.IsOver()) widget_.ResetView();
    if (!watch.IsOver()) widget_.capture_.EndCapture();
}

void COpenGLWidget::CMouseTarget::OnMouseWheel(const IMouseWheelEvent& event) {
    const Core::CLifetime::CWatch watch(widget_.lifetime_);
    const float step = event.IsModifierDown(EModifier::Shift) ? 0.03f : 0.3f;
    // A delta of 2 takes z from -5 to -5.6, or with Shift to -5.06.
    const float z = widget_.GetTranslationZ() - static_cast<float>(event.GetDelta()) * step;
    widget_.capture_.BeginCapture();
    // The limits hold for the wheel only. A z of -20 set by a caller jumps to -10 at the next turn
    // of the wheel.
    if (!watch.IsOver()) widget_.SetTranslationZ(std::clamp(z, -10.0f, 0.0f));
    if (!watch.IsOver()) widget_.capture_.EndCapture();
}

void COpenGLWidget::CMouseTarget::OnMouseDrag(const IMouseEvent& event) {
    if (!dragging_) return;
    const Core::C2DPoint to = event.GetPosition();
    // Moves on even if nothing comes of this event, so the next one covers only its own step.
    const Core::C2DPoint from = std::exchange(lastPoint_, to);
    const Core::C2DSize size = widget_.GetSize();
    // Rotate divides by the size less 1.
    if (size.width < 2 || size.height < 2) return;
    const bool pan = event.IsModifierDown(EModifier::Control) ||
                     (event.IsButtonDown(EMouseButton::Left) && event.IsButtonDown(EMouseButton::Right));
    const CProjection projection(widget_);
    pan ? Pan(projection, from, to) : Rotate(projection, from, to);
}

// The scene lies in a ball that the user turns with a finger.
void COpenGLWidget::CMouseTarget::Rotate(const CProjection& projection, Core::C2DPoint from,
                                         Core::C2DPoint to) {
    const Core::C2DSize size = widget_.GetSize();
    // The ball is centred on the scene's origin as seen in the window. The middle serves as a
    // start in case Project fails, as it does at z 0.
    double centerX = size.width / 2.0, centerY = size.height / 2.0;
    projection.Project({widget_.GetTranslationX(), widget_.GetTranslationY(), widget_.GetTranslationZ()},
                       centerX, centerY);
    const auto getPointOnBall = [&](Core::C2DPoint point) {
        const double x = 2 * (point.x - centerX) / (size.width - 1);
        // Project counts y from the bottom and the mouse from the top, hence the flipped centre
        // and the minus.
        const double y = -2 * (point.y - (size.height - centerY)) / (size.height - 1);
        // A point level with the centre and a quarter of the width to its right gets x 0.5 and z
        // 0.87. Outside the ball z is 0, and Normalize brings the point back to the rim: {1.2,
        // 0.9, 0} becomes {0.8, 0.6, 0}.
        CVector result{x, y, std::sqrt(std::max(0.0, 1 - x * x - y * y))};
        Normalize(result);
        return result;
    };
    const CVector start = getPointOnBall(from), end = getPointOnBall(to);
    CVector axis = Cross(start, end);
    // Points that coincide or lie opposite each other give no axis to turn about.
    if (!Normalize(axis)) return;
    // Rounding may take the product just past 1, where acos gives no number.
    const double angle = std::acos(std::clamp(Dot(start, end), -1.0, 1.0));

    CRotation m;
    GetRotation(m, widget_.rotation_[0].value, widget_.rotation_[1].value, widget_.rotation_[2].value);
    // Turning the scene's axes within the view puts the new turn after the old ones, so the scene
    // follows the mouse however it already stands. Adding to the three angles would not do that.
    for (int i = 0; i < 12; i += 4) {
        const CVector turned = Turn({m[i], m[i + 1], m[i + 2]}, axis, angle);
        m[i] = static_cast<float>(turned.x);
        m[i + 1] = static_cast<float>(turned.y);
        m[i + 2] = static_cast<float>(turned.z);
    }
    const CVector angles = GetAngles(m);
    widget_.Apply({{widget_.rotation_[0], static_cast<float>(angles.x)},
                   {widget_.rotation_[1], static_cast<float>(angles.y)},
                   {widget_.rotation_[2], static_cast<float>(angles.z)}});
}

// What is under the mouse stays there.
void COpenGLWidget::CMouseTarget::Pan(const CProjection& projection, Core::C2DPoint from, Core::C2DPoint to) {
    CVector start, end;
    const float z = widget_.GetTranslationZ();
    // Both points are taken at the depth of the scene's origin, so what lies nearer or farther
    // slides a little under the mouse.
    if (!projection.Unproject(from, z, start) || !projection.Unproject(to, z, end)) return;
    const auto x = static_cast<float>(widget_.GetTranslationX() + (end.x - start.x));
    // Windows count from the top, the scene from the bottom.
    const auto y = static_cast<float>(widget_.GetTranslationY() + (start.y - end.y));
    // Both values are worked out by now, as the event for x may end the widget.
    const Core::CLifetime::CWatch watch(widget_.lifetime_);
    widget_.SetTranslationX(x);
    if (!watch.IsOver()) widget_.SetTranslationY(y);
}

} // namespace Brisk::GUI::OpenGL
