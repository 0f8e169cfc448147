#pragma once

#include <Eigen/Core>
#include <string>

// Strictly convex quadratic programmes, solved by the dual active-set method of Goldfarb and Idnani.
// Reentrant.
namespace QuadProgPP {

using Matrix = Eigen::MatrixXd;
using Vector = Eigen::VectorXd;

// Minimises 1/2 x'Gx + g0'x subject to CE'x + ce0 = 0 and CI'x + ci0 >= 0, a constraint in each column.
// Returns the objective at the solution, or infinity when no x meets the constraints; x is then the last step
// towards one. G must be symmetric positive definite and is overwritten. Throws std::logic_error for
// dimensions that do not agree and for another G, std::runtime_error for equality constraints that depend on
// each other.
double solve_quadprog(Matrix& G, const Vector& g0, const Matrix& CE, const Vector& ce0, const Matrix& CI,
                      const Vector& ci0, Vector& x);

// Factors A = L L' into the lower triangle of A.
void cholesky_decomposition(Matrix& A);
// Solves L L' x = b.
void cholesky_solve(const Matrix& L, Vector& x, const Vector& b);

// The basis of a set of active constraints: J spans the space, and R is the triangular factor of the
// constraints within its first columns.
struct ActiveBasis {
    Matrix J;
    Matrix R;
    int active = 0;
    double R_norm = 1.0;
};

// Appends a constraint with the direction d = J'n, which is used up. False when it depends on those in the
// set.
bool add_constraint(ActiveBasis& basis, Vector& d);
// Takes out the constraint at a place in the set; the later ones move up.
void delete_constraint(ActiveBasis& basis, int place);

void print_matrix(const std::string& name, const Matrix& matrix);

} // namespace QuadProgPP
