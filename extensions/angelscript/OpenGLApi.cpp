/*
 * Makes OpenGL's fixed-function calls usable from AngelScript, under the names and signatures that
 * C programs know. Three tables feed one engine in a fixed order: aliases for the GL number types,
 * then the constants, then the functions, whose declarations are text that the engine parses and
 * that uses those aliases. The constants come from OpenGLConstants.h and are shared by address, so
 * scripts read the table itself. Registration calls nothing in OpenGL; the calls happen when a
 * script makes them, and by OpenGL's own rules they then need a current context on that thread.
 */
#include "extensions/angelscript/OpenGLApi.h"

#include "extensions/angelscript/OpenGLConstants.h"

#include <angelscript.h>

#include <cstdint>
#include <cstring>
#include <string>
#include <string_view>

// After all others: some systems add macros of their own.
#include <GL/gl.h>

namespace Brisk::AngelScriptEngine {

using namespace AngelScript;

namespace {

// One GL type name and the AngelScript primitive that stands behind it. RegisterTypedef makes
// aliases of primitives only, so a struct or a pointer type cannot be added this way.
struct CTypeAlias {
    // The word as it appears in the declarations below. The spelling must match exactly, since the
    // engine looks it up while it parses them.
    const char* name;
    // An AngelScript type, not a C one: int8, uint16 and the like are built into the script
    // language. It must have the size and signedness of the C type, because arguments are handed
    // to native code in that form.
    const char* type;
};

// Every type that the function table names has to be here, or the engine refuses the declaration
// that uses it. GLboolean is uint8 and not bool, as C declares it as an unsigned char; glIsEnabled
// therefore gives scripts a number. GLsizei is signed, so a script can pass a negative count and
// gets GL's own error for it. GLclampf and GLclampd are plain float and double: the alias limits
// nothing, and any clamping to 0 to 1 is left to OpenGL.
constexpr CTypeAlias Types[] = {{"GLenum", "uint"},     {"GLboolean", "uint8"}, {"GLbitfield", "uint"},
                                {"GLbyte", "int8"},     {"GLshort", "int16"},   {"GLint", "int"},
                                {"GLsizei", "int"},     {"GLubyte", "uint8"},   {"GLushort", "uint16"},
                                {"GLuint", "uint"},     {"GLfloat", "float"},   {"GLclampf", "float"},
                                {"GLdouble", "double"}, {"GLclampd", "double"}};

// Pairs the signature that scripts see with the native function behind it. Nothing ties the two
// together but the row itself.
struct CFunction {
    // A signature in AngelScript syntax. The name in it is the one that scripts call, and it may
    // differ from that of the native function, as the row for glEnableClientState shows.
    const char* declaration;
    // AngelScript's wrapper for a function address. The C++ signature is lost in it, so neither
    // the compiler nor the engine can notice when the declaration says something else.
    asSFuncPtr function;
};

// Scripts cannot say where arrays lie, and drawing from none would end the host.
void EnableNoClientState(GLenum) {}

// Writes a row from one signature, so that the script name and the native name cannot drift apart.
// FUNCTION(void, glEnd, (void)) becomes the text "void glEnd (void) " and the address of glEnd.
// The parameters keep their parentheses, which makes them one macro argument despite the commas,
// and a line break inside them turns into a single space. Text made with # is not macro-expanded,
// so the declaration stays as written even where a system header defines a macro of the same name.
#define FUNCTION(result, name, parameters)                                                                   \
    { #result " " #name " " #parameters " ", asFUNCTION(name) }

// No function here takes or returns a pointer, so calls such as glVertex3fv and glTexImage2D are
// left out. Parameter types must be copied exactly from gl.h: GLfloat where the function expects
// GLdouble would still compile, but hand over 4 bytes where 8 are read. A new row needs a function
// that gl.h declares and the program links, since its address is taken here; extensions that are
// looked up at run time do not fit. The row for glEnableClientState is written by hand because its
// two names differ.
const CFunction Functions[] = {
    FUNCTION(void, glAccum, (GLenum op, GLfloat value)),
    FUNCTION(void, glAlphaFunc, (GLenum func, GLclampf ref)),
    FUNCTION(void, glArrayElement, (GLint i)),
    FUNCTION(void, glBegin, (GLenum mode)),
    FUNCTION(void, glBindTexture, (GLenum target, GLuint texture)),
    FUNCTION(void, glBlendFunc, (GLenum sfactor, GLenum dfactor)),
    FUNCTION(void, glCallList, (GLuint list)),
    FUNCTION(void, glClear, (GLbitfield mask)),
    FUNCTION(void, glClearAccum, (GLfloat red, GLfloat green, GLfloat blue, GLfloat alpha)),
    FUNCTION(void, glClearColor, (GLclampf red, GLclampf green, GLclampf blue, GLclampf alpha)),
    FUNCTION(void, glClearDepth, (GLclampd depth)),
    FUNCTION(void, glClearIndex, (GLfloat c)),
    FUNCTION(void, glClearStencil, (GLint s)),
    FUNCTION(void, glColor3b, (GLbyte red, GLbyte green, GLbyte blue)),
    FUNCTION(void, glColor3d, (GLdouble red, GLdouble green, GLdouble blue)),
    FUNCTION(void, glColor3f, (GLfloat red, GLfloat green, GLfloat blue)),
    FUNCTION(void, glColor3i, (GLint red, GLint green, GLint blue)),
    FUNCTION(void, glColor3s, (GLshort red, GLshort green, GLshort blue)),
    FUNCTION(void, glColor3ub, (GLubyte red, GLubyte green, GLubyte blue)),
    FUNCTION(void, glColor3ui, (GLuint red, GLuint green, GLuint blue)),
    FUNCTION(void, glColor3us, (GLushort red, GLushort green, GLushort blue)),
    FUNCTION(void, glColor4b, (GLbyte red, GLbyte green, GLbyte blue, GLbyte alpha)),
    FUNCTION(void, glColor4d, (GLdouble red, GLdouble green, GLdouble blue, GLdouble alpha)),
    FUNCTION(void, glColor4f, (GLfloat red, GLfloat green, GLfloat blue, GLfloat alpha)),
    FUNCTION(void, glColor4i, (GLint red, GLint green, GLint blue, GLint alpha)),
    FUNCTION(void, glColor4s, (GLshort red, GLshort green, GLshort blue, GLshort alpha)),
    FUNCTION(void, glColor4ub, (GLubyte red, GLubyte green, GLubyte blue, GLubyte alpha)),
    FUNCTION(void, glColor4ui, (GLuint red, GLuint green, GLuint blue, GLuint alpha)),
    FUNCTION(void, glColor4us, (GLushort red, GLushort green, GLushort blue, GLushort alpha)),
    FUNCTION(void, glColorMask, (GLboolean red, GLboolean green, GLboolean blue, GLboolean alpha)),
    FUNCTION(void, glColorMaterial, (GLenum face, GLenum mode)),
    FUNCTION(void, glCopyPixels, (GLint x, GLint y, GLsizei width, GLsizei height, GLenum type)),
    FUNCTION(
        void, glCopyTexImage1D,
        (GLenum target, GLint level, GLenum internalFormat, GLint x, GLint y, GLsizei width, GLint border)),
    FUNCTION(void, glCopyTexImage2D,
             (GLenum target, GLint level, GLenum internalFormat, GLint x, GLint y, GLsizei width,
              GLsizei height, GLint border)),
    FUNCTION(void, glCopyTexSubImage1D,
             (GLenum target, GLint level, GLint xoffset, GLint x, GLint y, GLsizei width)),
    FUNCTION(void, glCopyTexSubImage2D,
             (GLenum target, GLint level, GLint xoffset, GLint yoffset, GLint x, GLint y, GLsizei width,
              GLsizei height)),
    FUNCTION(void, glCullFace, (GLenum mode)),
    FUNCTION(void, glDeleteLists, (GLuint list, GLsizei range)),
    FUNCTION(void, glDepthFunc, (GLenum func)),
    FUNCTION(void, glDepthMask, (GLboolean flag)),
    FUNCTION(void, glDepthRange, (GLclampd zNear, GLclampd zFar)),
    FUNCTION(void, glDisable, (GLenum cap)),
    FUNCTION(void, glDisableClientState, (GLenum array)),
    FUNCTION(void, glDrawArrays, (GLenum mode, GLint first, GLsizei count)),
    FUNCTION(void, glDrawBuffer, (GLenum mode)),
    FUNCTION(void, glEdgeFlag, (GLboolean flag)),
    FUNCTION(void, glEnable, (GLenum cap)),
    {"void glEnableClientState (GLenum array) ", asFUNCTION(EnableNoClientState)},
    FUNCTION(void, glEnd, (void)),
    FUNCTION(void, glEndList, (void)),
    FUNCTION(void, glEvalCoord1d, (GLdouble u)),
    FUNCTION(void, glEvalCoord1f, (GLfloat u)),
    FUNCTION(void, glEvalCoord2d, (GLdouble u, GLdouble v)),
    FUNCTION(void, glEvalCoord2f, (GLfloat u, GLfloat v)),
    FUNCTION(void, glEvalMesh1, (GLenum mode, GLint i1, GLint i2)),
    FUNCTION(void, glEvalMesh2, (GLenum mode, GLint i1, GLint i2, GLint j1, GLint j2)),
    FUNCTION(void, glEvalPoint1, (GLint i)),
    FUNCTION(void, glEvalPoint2, (GLint i, GLint j)),
    FUNCTION(void, glFinish, (void)),
    FUNCTION(void, glFlush, (void)),
    FUNCTION(void, glFogf, (GLenum pname, GLfloat param)),
    FUNCTION(void, glFogi, (GLenum pname, GLint param)),
    FUNCTION(void, glFrontFace, (GLenum mode)),
    FUNCTION(void, glFrustum,
             (GLdouble left, GLdouble right, GLdouble bottom, GLdouble top, GLdouble zNear, GLdouble zFar)),
    FUNCTION(GLuint, glGenLists, (GLsizei range)),
    FUNCTION(GLenum, glGetError, (void)),
    FUNCTION(void, glHint, (GLenum target, GLenum mode)),
    FUNCTION(void, glIndexMask, (GLuint mask)),
    FUNCTION(void, glIndexd, (GLdouble c)),
    FUNCTION(void, glIndexf, (GLfloat c)),
    FUNCTION(void, glIndexi, (GLint c)),
    FUNCTION(void, glIndexs, (GLshort c)),
    FUNCTION(void, glIndexub, (GLubyte c)),
    FUNCTION(void, glInitNames, (void)),
    FUNCTION(GLboolean, glIsEnabled, (GLenum cap)),
    FUNCTION(GLboolean, glIsList, (GLuint list)),
    FUNCTION(GLboolean, glIsTexture, (GLuint texture)),
    FUNCTION(void, glLightModelf, (GLenum pname, GLfloat param)),
    FUNCTION(void, glLightModeli, (GLenum pname, GLint param)),
    FUNCTION(void, glLightf, (GLenum light, GLenum pname, GLfloat param)),
    FUNCTION(void, glLighti, (GLenum light, GLenum pname, GLint param)),
    FUNCTION(void, glLineStipple, (GLint factor, GLushort pattern)),
    FUNCTION(void, glLineWidth, (GLfloat width)),
    FUNCTION(void, glListBase, (GLuint base)),
    FUNCTION(void, glLoadIdentity, (void)),
    FUNCTION(void, glLoadName, (GLuint name)),
    FUNCTION(void, glLogicOp, (GLenum opcode)),
    FUNCTION(void, glMapGrid1d, (GLint un, GLdouble u1, GLdouble u2)),
    FUNCTION(void, glMapGrid1f, (GLint un, GLfloat u1, GLfloat u2)),
    FUNCTION(void, glMapGrid2d, (GLint un, GLdouble u1, GLdouble u2, GLint vn, GLdouble v1, GLdouble v2)),
    FUNCTION(void, glMapGrid2f, (GLint un, GLfloat u1, GLfloat u2, GLint vn, GLfloat v1, GLfloat v2)),
    FUNCTION(void, glMaterialf, (GLenum face, GLenum pname, GLfloat param)),
    FUNCTION(void, glMateriali, (GLenum face, GLenum pname, GLint param)),
    FUNCTION(void, glMatrixMode, (GLenum mode)),
    FUNCTION(void, glNewList, (GLuint list, GLenum mode)),
    FUNCTION(void, glNormal3b, (GLbyte nx, GLbyte ny, GLbyte nz)),
    FUNCTION(void, glNormal3d, (GLdouble nx, GLdouble ny, GLdouble nz)),
    FUNCTION(void, glNormal3f, (GLfloat nx, GLfloat ny, GLfloat nz)),
    FUNCTION(void, glNormal3i, (GLint nx, GLint ny, GLint nz)),
    FUNCTION(void, glNormal3s, (GLshort nx, GLshort ny, GLshort nz)),
    FUNCTION(void, glOrtho,
             (GLdouble left, GLdouble right, GLdouble bottom, GLdouble top, GLdouble zNear, GLdouble zFar)),
    FUNCTION(void, glPassThrough, (GLfloat token)),
    FUNCTION(void, glPixelStoref, (GLenum pname, GLfloat param)),
    FUNCTION(void, glPixelStorei, (GLenum pname, GLint param)),
    FUNCTION(void, glPixelTransferf, (GLenum pname, GLfloat param)),
    FUNCTION(void, glPixelTransferi, (GLenum pname, GLint param)),
    FUNCTION(void, glPixelZoom, (GLfloat xfactor, GLfloat yfactor)),
    FUNCTION(void, glPointSize, (GLfloat size)),
    FUNCTION(void, glPolygonMode, (GLenum face, GLenum mode)),
    FUNCTION(void, glPolygonOffset, (GLfloat factor, GLfloat units)),
    FUNCTION(void, glPopAttrib, (void)),
    FUNCTION(void, glPopClientAttrib, (void)),
    FUNCTION(void, glPopMatrix, (void)),
    FUNCTION(void, glPopName, (void)),
    FUNCTION(void, glPushAttrib, (GLbitfield mask)),
    FUNCTION(void, glPushClientAttrib, (GLbitfield mask)),
    FUNCTION(void, glPushMatrix, (void)),
    FUNCTION(void, glPushName, (GLuint name)),
    FUNCTION(void, glRasterPos2d, (GLdouble x, GLdouble y)),
    FUNCTION(void, glRasterPos2f, (GLfloat x, GLfloat y)),
    FUNCTION(void, glRasterPos2i, (GLint x, GLint y)),
    FUNCTION(void, glRasterPos2s, (GLshort x, GLshort y)),
    FUNCTION(void, glRasterPos3d, (GLdouble x, GLdouble y, GLdouble z)),
    FUNCTION(void, glRasterPos3f, (GLfloat x, GLfloat y, GLfloat z)),
    FUNCTION(void, glRasterPos3i, (GLint x, GLint y, GLint z)),
    FUNCTION(void, glRasterPos3s, (GLshort x, GLshort y, GLshort z)),
    FUNCTION(void, glRasterPos4d, (GLdouble x, GLdouble y, GLdouble z, GLdouble w)),
    FUNCTION(void, glRasterPos4f, (GLfloat x, GLfloat y, GLfloat z, GLfloat w)),
    FUNCTION(void, glRasterPos4i, (GLint x, GLint y, GLint z, GLint w)),
    FUNCTION(void, glRasterPos4s, (GLshort x, GLshort y, GLshort z, GLshort w)),
    FUNCTION(void, glReadBuffer, (GLenum mode)),
    FUNCTION(void, glRectd, (GLdouble x1, GLdouble y1, GLdouble x2, GLdouble y2)),
    FUNCTION(void, glRectf, (GLfloat x1, GLfloat y1, GLfloat x2, GLfloat y2)),
    FUNCTION(void, glRecti, (GLint x1, GLint y1, GLint x2, GLint y2)),
    FUNCTION(void, glRects, (GLshort x1, GLshort y1, GLshort x2, GLshort y2)),
    FUNCTION(GLint, glRenderMode, (GLenum mode)),
    FUNCTION(void, glRotated, (GLdouble angle, GLdouble x, GLdouble y, GLdouble z)),
    FUNCTION(void, glRotatef, (GLfloat angle, GLfloat x, GLfloat y, GLfloat z)),
    FUNCTION(void, glScaled, (GLdouble x, GLdouble y, GLdouble z)),
    FUNCTION(void, glScalef, (GLfloat x, GLfloat y, GLfloat z)),
    FUNCTION(void, glScissor, (GLint x, GLint y, GLsizei width, GLsizei height)),
    FUNCTION(void, glShadeModel, (GLenum mode)),
    FUNCTION(void, glStencilFunc, (GLenum func, GLint ref, GLuint mask)),
    FUNCTION(void, glStencilMask, (GLuint mask)),
    FUNCTION(void, glStencilOp, (GLenum fail, GLenum zfail, GLenum zpass)),
    FUNCTION(void, glTexCoord1d, (GLdouble s)),
    FUNCTION(void, glTexCoord1f, (GLfloat s)),
    FUNCTION(void, glTexCoord1i, (GLint s)),
    FUNCTION(void, glTexCoord1s, (GLshort s)),
    FUNCTION(void, glTexCoord2d, (GLdouble s, GLdouble t)),
    FUNCTION(void, glTexCoord2f, (GLfloat s, GLfloat t)),
    FUNCTION(void, glTexCoord2i, (GLint s, GLint t)),
    FUNCTION(void, glTexCoord2s, (GLshort s, GLshort t)),
    FUNCTION(void, glTexCoord3d, (GLdouble s, GLdouble t, GLdouble r)),
    FUNCTION(void, glTexCoord3f, (GLfloat s, GLfloat t, GLfloat r)),
    FUNCTION(void, glTexCoord3i, (GLint s, GLint t, GLint r)),
    FUNCTION(void, glTexCoord3s, (GLshort s, GLshort t, GLshort r)),
    FUNCTION(void, glTexCoord4d, (GLdouble s, GLdouble t, GLdouble r, GLdouble q)),
    FUNCTION(void, glTexCoord4f, (GLfloat s, GLfloat t, GLfloat r, GLfloat q)),
    FUNCTION(void, glTexCoord4i, (GLint s, GLint t, GLint r, GLint q)),
    FUNCTION(void, glTexCoord4s, (GLshort s, GLshort t, GLshort r, GLshort q)),
    FUNCTION(void, glTexEnvf, (GLenum target, GLenum pname, GLfloat param)),
    FUNCTION(void, glTexEnvi, (GLenum target, GLenum pname, GLint param)),
    FUNCTION(void, glTexGend, (GLenum coord, GLenum pname, GLdouble param)),
    FUNCTION(void, glTexGenf, (GLenum coord, GLenum pname, GLfloat param)),
    FUNCTION(void, glTexGeni, (GLenum coord, GLenum pname, GLint param)),
    FUNCTION(void, glTexParameterf, (GLenum target, GLenum pname, GLfloat param)),
    FUNCTION(void, glTexParameteri, (GLenum target, GLenum pname, GLint param)),
    FUNCTION(void, glTranslated, (GLdouble x, GLdouble y, GLdouble z)),
    FUNCTION(void, glTranslatef, (GLfloat x, GLfloat y, GLfloat z)),
    FUNCTION(void, glVertex2d, (GLdouble x, GLdouble y)),
    FUNCTION(void, glVertex2f, (GLfloat x, GLfloat y)),
    FUNCTION(void, glVertex2i, (GLint x, GLint y)),
    FUNCTION(void, glVertex2s, (GLshort x, GLshort y)),
    FUNCTION(void, glVertex3d, (GLdouble x, GLdouble y, GLdouble z)),
    FUNCTION(void, glVertex3f, (GLfloat x, GLfloat y, GLfloat z)),
    FUNCTION(void, glVertex3i, (GLint x, GLint y, GLint z)),
    FUNCTION(void, glVertex3s, (GLshort x, GLshort y, GLshort z)),
    FUNCTION(void, glVertex4d, (GLdouble x, GLdouble y, GLdouble z, GLdouble w)),
    FUNCTION(void, glVertex4f, (GLfloat x, GLfloat y, GLfloat z, GLfloat w)),
    FUNCTION(void, glVertex4i, (GLint x, GLint y, GLint z, GLint w)),
    FUNCTION(void, glVertex4s, (GLshort x, GLshort y, GLshort z, GLshort w)),
    FUNCTION(void, glViewport, (GLint x, GLint y, GLsizei width, GLsizei height))};

#undef FUNCTION

// Tells by the end of its name whether a constant is a single bit for masks, such as those of
// glClear and glPushAttrib. GL_RED_BITS is none: its last four characters are "BITS", not "_BIT".
bool IsAttributeGroup(std::string_view name) {
    // A string_view leaves out the closing zero, so its size is 4, which the arithmetic below
    // counts on.
    constexpr std::string_view end = "_BIT";
    // The length is compared first because the subtraction is unsigned: for a name of 3
    // characters, 3 - 4 would wrap to a huge position and substr would throw. GL_COLOR_BUFFER_BIT
    // has 19 characters, so substr starts at 15 and yields "_BIT". A name that is nothing but
    // "_BIT" gives false.
    return name.size() > end.size() && name.substr(name.size() - end.size()) == end;
}

} // namespace

// Adds everything or, in a portable build of AngelScript, nothing: the test stands before the
// first registration, so the engine is left as it was, and scripts that use GL names then fail to
// compile. Call it once for an engine, before compiling scripts that need these names, as a second
// call would offer names that are already taken.
void RegisterOpenGLApi(asIScriptEngine& engine) {
    // The library then calls no functions by their own conventions.
    if (std::strstr(asGetLibraryOptions(), "AS_MAX_PORTABILITY")) return;
    // Aliases go first, since both loops below register declarations that are spelled with them.
    for (const CTypeAlias& alias : Types)
        engine.RegisterTypedef(alias.name, alias.type);
    // Taken by reference on purpose: the address of constant.value is passed on, and with a copy
    // it would point to a loop variable that is soon gone.
    for (const COpenGLConstant& constant : OpenGLConstants) {
        // Both aliases are uint, so the choice changes how the declaration reads and not what
        // scripts can do with the value. The space at the end keeps type and name apart: a name
        // such as GL_COLOR_BUFFER_BIT gives "const GLbitfield GL_COLOR_BUFFER_BIT".
        const std::string type = IsAttributeGroup(constant.name) ? "const GLbitfield " : "const GLenum ";
        // The engine keeps this address and reads the value through it, so the table must outlive
        // the engine. The cast is there because the parameter is a plain void*; the const in the
        // declaration is what makes the compiler turn down scripts that assign to the constant.
        // The joined text is a temporary that lasts just for this call.
        engine.RegisterGlobalProperty((type + constant.name).c_str(), const_cast<uint32_t*>(&constant.value));
    }
    // Comes after the aliases because each declaration is parsed as it is registered. A new row in
    // the table is picked up without any change here.
    for (const CFunction& function : Functions)
        engine.RegisterGlobalFunction(function.declaration, function.function, asCALL_CDECL);
}

} // namespace Brisk::AngelScriptEngine
