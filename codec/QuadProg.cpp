/*
 * Minimises 0.5 x'Gx + g0'x under CE'x + ce0 = 0 and CI'x + ci0 >= 0 with a dual active-set
 * method. solve_quadprog() starts at the minimum without constraints, brings in the equalities one
 * by one and then, round by round, the most violated inequality, dropping active ones whose
 * multiplier would turn negative. ActiveSet holds the state of the search: J, whose product JJ' is
 * the inverse of G, and the upper triangular R. J' times the active normals equals R above zeros,
 * and add_constraint() and delete_constraint() rotate both matrices together to keep it so.
 */
#include "codec/QuadProg.h"

#include <Eigen/Cholesky>
#include <algorithm>
#include <cmath>
#include <iostream>
#include <limits>
#include <sstream>
#include <stdexcept>
#include <vector>

namespace QuadProgPP {

namespace {

constexpr double kEpsilon = std::numeric_limits<double>::epsilon();
constexpr double kInfinity = std::numeric_limits<double>::infinity();

template <class Error, class... Parts>
[[noreturn]] void Throw(const Parts&... parts) {
    std::ostringstream text;
    (text << ... << parts);
    throw Error(text.str());
}

void CheckDimensions(const Matrix& G, const Matrix& CE, const Vector& ce0, const Matrix& CI,
                     const Vector& ci0) {
    // The sizes are cast to int later on, so they have to fit.
    constexpr Eigen::Index kLimit = std::numeric_limits<int>::max();
    if (std::max({G.rows(), G.cols(), CE.rows(), CE.cols(), ce0.size(), CI.rows(), CI.cols(), ci0.size()}) >=
        kLimit) {
        Throw<std::logic_error>("The dimensions of one of the input matrices or vectors were too large.\n"
                                "The maximum allowable size for inputs to solve_quadprog is:",
                                kLimit, "\n");
    }
    const Eigen::Index n = G.cols();
    if (G.rows() != n) {
        Throw<std::logic_error>("The matrix G is not a square matrix (", G.rows(), " x ", n, ")");
    }
    // Without columns the row count does not matter, so a caller without equalities can pass an
    // empty matrix.
    if (CE.cols() > 0 && CE.rows() != n) {
        Throw<std::logic_error>("The matrix CE is incompatible (incorrect number of rows ", CE.rows(),
                                " , expecting ", n, ")");
    }
    if (ce0.size() != CE.cols()) {
        Throw<std::logic_error>("The vector ce0 is incompatible (incorrect dimension ", ce0.size(),
                                ", expecting ", CE.cols(), ")");
    }
    if (CI.cols() > 0 && CI.rows() != n) {
        Throw<std::logic_error>("The matrix CI is incompatible (incorrect number of rows ", CI.rows(),
                                " , expecting ", n, ")");
    }
    if (ci0.size() != CI.cols()) {
        Throw<std::logic_error>("The vector ci0 is incompatible (incorrect dimension ", ci0.size(),
                                ", expecting ", CI.cols(), ")");
    }
}

// The rotation that turns (a, b) into (length, 0); none when both are as good as zero.
struct Rotation {
    Rotation(double a, double b) : length(std::hypot(a, b)) {
        if (length < kEpsilon) return;
        // For (3, 4) the length is 5, the cosine 0.6 and the sine 0.8, which gives 0.6 * 3 + 0.8 *
        // 4 = 5 and 0.6 * 4 - 0.8 * 3 = 0.
        cosine = a / length;
        sine = b / length;
    }
    explicit operator bool() const { return length >= kEpsilon; }

    template <class First, class Second>
    void apply(First&& first, Second&& second) const {
        for (Eigen::Index i = 0; i < first.size(); ++i) {
            // Both old values are read first, since the second result still needs the first one.
            const double a = first[i];
            const double b = second[i];
            first[i] = cosine * a + sine * b;
            second[i] = cosine * b - sine * a;
        }
    }

    double length;
    double cosine = 1.0;
    double sine = 0.0;
};

// The constraints that hold with equality, their multipliers, and the way to step when one more joins.
class ActiveSet {
public:
    explicit ActiveSet(Matrix J) {
        basis_.R = Matrix::Zero(J.rows(), J.cols());
        basis_.J = std::move(J);
    }

    int size() const { return basis_.active; }
    int operator[](int place) const { return constraints_[place]; }
    bool contains(int constraint) const {
        return std::find(constraints_.begin(), constraints_.end(), constraint) != constraints_.end();
    }

    // Prepares the step towards a constraint with this normal.
    template <class Normal>
    void aim(const Normal& normal) {
        // The columns of J behind the active ones span the moves that leave the active constraints
        // as they are; the primal direction is the normal's share in them. It vanishes when the
        // normal depends on the active ones. The dual direction tells how fast the active
        // multipliers fall meanwhile. The projected normal is kept for add(), which must follow
        // without a change of the set in between.
        const int n = static_cast<int>(basis_.J.rows());
        direction_ = basis_.J.transpose() * normal;
        primal = basis_.J.rightCols(n - size()) * direction_.tail(n - size());
        dual = basis_.R.topLeftCorner(size(), size())
                   .triangularView<Eigen::Upper>()
                   .solve(direction_.head(size()));
    }

    void moveMultipliers(double step) {
        for (int i = 0; i < size(); ++i) {
            multipliers[i] -= step * dual[i];
        }
    }

    bool add(int constraint, double multiplier) {
        // The lists grow even when the result is false, so the caller then has to restore a saved
        // set or give up.
        constraints_.push_back(constraint);
        multipliers.push_back(multiplier);
        return add_constraint(basis_, direction_);
    }

    void remove(int place) {
        delete_constraint(basis_, place);
        constraints_.erase(constraints_.begin() + place);
        multipliers.erase(multipliers.begin() + place);
    }

    Vector primal;
    Vector dual;
    std::vector<double> multipliers;

private:
    ActiveBasis basis_;
    Vector direction_;
    std::vector<int> constraints_;
};

} // namespace

void cholesky_decomposition(Matrix& A) {
    const Eigen::Index n = A.rows();
    for (Eigen::Index i = 0; i < n; ++i) {
        const double pivot = A(i, i) - A.row(i).head(i).squaredNorm();
        // Written this way to catch a pivot that is not a number too. It fails for a G that is not
        // positive definite.
        if (!(pivot > 0.0)) {
            print_matrix("A", A);
            Throw<std::logic_error>("Error in cholesky decomposition, sum: ", pivot);
        }
        // The factor replaces the lower triangle and the upper one keeps its old values, so users
        // must read the lower alone. For the rows (4, 2) and (2, 5) the factor has 2, then 2 / 2 =
        // 1, then the root of 5 - 1 = 2.
        A(i, i) = std::sqrt(pivot);
        const Eigen::Index below = n - i - 1;
        A.col(i).tail(below) -= A.bottomLeftCorner(below, i) * A.row(i).head(i).transpose();
        A.col(i).tail(below) /= A(i, i);
    }
}

void cholesky_solve(const Matrix& L, Vector& x, const Vector& b) {
    const auto lower = L.triangularView<Eigen::Lower>();
    // Solves LL'x = b, forwards through L and then backwards through its transpose.
    x = lower.transpose().solve(lower.solve(b));
}

bool add_constraint(ActiveBasis& basis, Vector& d) {
    // Rotates the tail of d into the place of the new constraint, from the end upwards. With one
    // active constraint, (2, 0, 3, 4) becomes (2, 0, 5, 0) and then (2, 5, 0, 0), whose first two
    // values are the new column of R.
    for (Eigen::Index j = d.size() - 1; j > basis.active; --j) {
        const Rotation rotation(d[j - 1], d[j]);
        if (!rotation) continue;
        d[j - 1] = rotation.length;
        d[j] = 0.0;
        rotation.apply(basis.J.col(j - 1), basis.J.col(j));
    }
    const int place = basis.active++;
    basis.R.col(place).head(basis.active) = d.head(basis.active);
    const double diagonal = std::abs(d[place]);
    // A diagonal this small means that the new normal depends on the active ones. The place is
    // already taken by then.
    if (diagonal <= kEpsilon * basis.R_norm) return false;
    basis.R_norm = std::max(basis.R_norm, diagonal);
    return true;
}

void delete_constraint(ActiveBasis& basis, int place) {
    --basis.active;
    for (int j = place; j < basis.active; ++j) {
        // Each column moves one place left and brings along one value below the diagonal, hence j
        // + 2 values.
        basis.R.col(j).head(j + 2) = basis.R.col(j + 1).head(j + 2);
    }
    basis.R.col(basis.active).setZero();
    for (int j = place; j < basis.active; ++j) {
        // Clears the value below the diagonal. The same rotation of J keeps the two matrices
        // matched, and the last column used so far becomes free.
        const Rotation rotation(basis.R(j, j), basis.R(j + 1, j));
        if (!rotation) continue;
        const int columns = basis.active - j;
        rotation.apply(basis.R.row(j).segment(j, columns), basis.R.row(j + 1).segment(j, columns));
        rotation.apply(basis.J.col(j), basis.J.col(j + 1));
    }
}

void print_matrix(const std::string& name, const Matrix& matrix) {
    std::cout << name << ": \n";
    for (Eigen::Index i = 0; i < matrix.rows(); ++i) {
        std::cout << ' ';
        for (Eigen::Index j = 0; j < matrix.cols(); ++j) {
            const bool isLast = i + 1 == matrix.rows() && j + 1 == matrix.cols();
            std::cout << matrix(i, j) << (isLast ? "" : ", ");
        }
        std::cout << '\n';
    }
    std::cout.flush();
}

double solve_quadprog(Matrix& G, const Vector& g0, const Matrix& CE, const Vector& ce0, const Matrix& CI,
                      const Vector& ci0, Vector& x) {
    CheckDimensions(G, CE, ce0, CI, ci0);
    const Eigen::Index n = G.rows();
    const int equalities = static_cast<int>(CE.cols());
    const int inequalities = static_cast<int>(CI.cols());

    // The product of the traces estimates the condition of G.
    const double trace = G.trace();
    // Overwrites G with its factor, so the trace had to be taken before.
    cholesky_decomposition(G);
    // The inverse of the transposed factor, the starting J for an empty active set.
    Matrix J = G.triangularView<Eigen::Lower>().solve(Matrix::Identity(n, n)).transpose();
    const double tolerance = inequalities * kEpsilon * trace * J.trace() * 100.0;
    ActiveSet active(std::move(J));

    // The minimum without constraints. In one dimension, G = 2 and g0 = -4 give x = 2 and the
    // objective 0.5 * -4 * 2 = -4.
    cholesky_solve(G, x, g0);
    x = -x;
    double objective = 0.5 * g0.dot(x);

    for (int i = 0; i < equalities; ++i) {
        const auto normal = CE.col(i);
        active.aim(normal);
        const double slope = active.primal.dot(normal);
        // One step puts x on the equality; it may be negative, as these multipliers can have
        // either sign. Without a direction to move in the step is 0 and add() judges the
        // dependence.
        const double step = active.primal.squaredNorm() > kEpsilon ? (-normal.dot(x) - ce0[i]) / slope : 0.0;
        x += step * active.primal;
        objective += 0.5 * step * step * slope;
        active.moveMultipliers(step);
        // Equalities get the numbers -1, -2 and so on, which cannot be mistaken for the index of
        // an inequality.
        if (!active.add(-1 - i, step)) throw std::runtime_error("Constraints are linearly dependent");
    }

    for (;;) {
        Vector slack = CI.transpose() * x + ci0;
        if (std::abs(slack.cwiseMin(0.0).sum()) <= tolerance) return objective;

        // A constraint that turns out to be dependent has already changed the set and x, so the
        // next attempt needs these copies.
        const ActiveSet savedActive = active;
        const Vector savedX = x;
        std::vector<bool> excluded(inequalities, false);
        bool isAdded = false;
        while (!isAdded) {
            int violated = -1;
            for (int i = 0; i < inequalities; ++i) {
                const double worst = violated < 0 ? 0.0 : slack[violated];
                if (slack[i] < worst && !excluded[i] && !active.contains(i)) violated = i;
            }
            if (violated < 0) return objective;

            const auto normal = CI.col(violated);
            double multiplier = 0.0;
            for (;;) {
                active.aim(normal);
                double dualStep = kInfinity;
                int leaving = -1;
                // Equalities occupy the first places and stay. Among the others, the first
                // multiplier to reach zero limits the step: multipliers 6 and 2 with duals 3 and 2
                // give 2 and 1, so the second leaves.
                for (int i = equalities; i < active.size(); ++i) {
                    if (active.dual[i] <= 0.0) continue;
                    const double ratio = active.multipliers[i] / active.dual[i];
                    if (ratio < dualStep) {
                        dualStep = ratio;
                        leaving = i;
                    }
                }
                const double slope = active.primal.dot(normal);
                // The step that brings the violated slack to zero. Continuing the example with x
                // <= 1, the slack is -1, the direction -0.5 and the slope 0.5: a step of 2 moves x
                // from 2 to 1 and the objective from -4 to -3.
                const double fullStep =
                    active.primal.squaredNorm() > kEpsilon ? -slack[violated] / slope : kInfinity;
                const double step = std::min(dualStep, fullStep);
                // No move reaches the constraint and none can leave to make room: the constraints
                // contradict each other, and infinity tells the caller so.
                if (step == kInfinity) return kInfinity;

                // Without a primal direction the step changes the multipliers alone.
                if (fullStep < kInfinity) {
                    x += step * active.primal;
                    objective += step * slope * (0.5 * step + multiplier);
                }
                active.moveMultipliers(step);
                multiplier += step;
                // A full step makes the constraint active. After a shorter one, a constraint
                // leaves and the same target is tried again with the multiplier gathered so far.
                if (std::abs(step - fullStep) < kEpsilon) {
                    isAdded = active.add(violated, multiplier);
                    break;
                }
                active.remove(leaving);
                slack[violated] = normal.dot(x) + ci0[violated];
            }
            if (!isAdded) {
                // Holds for this round; the next one starts with an empty list.
                excluded[violated] = true;
                active = savedActive;
                x = savedX;
            }
        }
    }
}

} // namespace QuadProgPP
