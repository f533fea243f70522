/*
 * Thins a triangle surface by merging points into neighbours, the cheapest merge first. The
 * constructor sums the planes of the triangles around each point and puts pairs that cost little
 * enough into a queue. Run takes the best offer, drops it if its age is out of date, lets Fits
 * judge the shape as it is by then, and has Do change the triangles. Do offers the grown point
 * again, so the queue refills during the work. Kept points do not move, which is why Run can copy
 * places and normals from the input.
 */
#include <algorithm>
#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <glm/mat4x4.hpp>
#include <queue>

#include "tools/figures/surface.h"

namespace ZoMobile::Tools {

namespace {

using Point = glm::dvec3;

/// Measures how far a place is from the planes around a point, on average.
struct Planes {
    // The outer products of the planes, weighted by area. Multiplied by a place from both sides,
    // it gives the weighted sum of squared distances, so two sets of planes are joined by plain
    // addition.
    glm::dmat4 sum{0};
    double area = 0;

    void Add(Point normal, Point on, double weight) {
        const glm::dvec4 plane(normal, -glm::dot(normal, on));
        sum += glm::outerProduct(plane, plane) * weight;
        area += weight;
    }
    double Error(Point at) const {
        const glm::dvec4 place(at, 1);
        // A squared distance: 0.01 away from a single plane gives 0.0001, whatever the weight.
        // Without planes both sums are 0, and so is the error. The outer max catches values that
        // rounding pushes below zero.
        return std::max(glm::dot(place, sum * place) / std::max(area, 1e-12), 0.0);
    }
    Planes With(const Planes& other) const { return {sum + other.sum, area + other.area}; }
};

struct Merge {
    double error;
    std::uint32_t from, into;
    // The ages of both points added up when the merge was offered. Ages only grow, so an equal sum
    // later means that neither point has taken in another since.
    int age;
    /// The smallest error first; then by number, so that the result is always the same.
    bool operator<(const Merge& other) const {
        // Turned round, because std::priority_queue hands out the largest element: of the errors
        // 0.1 and 0.2, the first counts as larger.
        return std::tie(error, from, into) > std::tie(other.error, other.from, other.into);
    }
};

/// Merges points into neighbours, the least visible merge first.
class Simplifier {
public:
    Simplifier(const Surface& surface, float tolerance, float longest)
        : surface_(surface),
          most_(double(tolerance) * tolerance),
          longest_(longest),
          triangles_(surface.triangles),
          around_(surface.places.size()),
          planes_(surface.places.size()),
          age_(surface.places.size()) {
        for (std::uint32_t i = 0; i < triangles_.size(); ++i) {
            const Point normal = Normal(triangles_[i]);
            // Twice the triangle's area; the factor cancels out when Error divides by the summed
            // weights.
            const double area = glm::length(normal);
            for (std::uint32_t corner : triangles_[i]) {
                around_[corner].push_back(i);
                if (area > 1e-12) planes_[corner].Add(normal / area, surface.places[corner], area);
            }
        }
        // A second loop, since the planes of both ends must be complete before a pair is priced.
        // Each pair comes up from both ends; once one copy is carried out, the other fails because
        // `from` has no triangles.
        for (std::uint32_t point = 0; point < around_.size(); ++point) Offer(point);
    }

    Surface Run() {
        while (!merges_.empty()) {
            const Merge merge = merges_.top();
            merges_.pop();
            // A point that was merged away keeps its age, so `from` is also checked for triangles.
            // If `into` is gone, Fits refuses, as no neighbours are left to share.
            if (merge.age == age_[merge.from] + age_[merge.into] && !around_[merge.from].empty() &&
                Fits(merge))
                Do(merge);
        }
        Surface result;
        std::vector<std::int64_t> number(surface_.places.size(), -1);
        for (const auto& triangle : triangles_) {
            // Do marks a removed triangle as {0, 0, 0}.
            if (triangle[0] == triangle[1]) continue;
            std::array<std::uint32_t, 3> corners;
            for (std::size_t i = 0; i < 3; ++i) {
                std::int64_t& known = number[triangle[i]];
                if (known < 0) {
                    known = std::int64_t(result.places.size());
                    result.places.push_back(surface_.places[triangle[i]]);
                    result.normals.push_back(surface_.normals[triangle[i]]);
                }
                corners[i] = std::uint32_t(known);
            }
            result.triangles.push_back(corners);
        }
        return result;
    }

private:
    using Triangle = std::array<std::uint32_t, 3>;

    Point Normal(const Triangle& triangle) const {
        const Point a(surface_.places[triangle[0]]), b(surface_.places[triangle[1]]),
            c(surface_.places[triangle[2]]);
        return glm::cross(b - a, c - a);
    }
    std::vector<std::uint32_t> Neighbours(std::uint32_t point) const {
        std::vector<std::uint32_t> all;
        for (std::uint32_t triangle : around_[point])
            for (std::uint32_t corner : triangles_[triangle])
                if (corner != point) all.push_back(corner);
        // Fits intersects these lists, which must be sorted for that.
        std::sort(all.begin(), all.end());
        all.erase(std::unique(all.begin(), all.end()), all.end());
        return all;
    }
    void Offer(std::uint32_t point) {
        for (std::uint32_t other : Neighbours(point))
            for (auto [from, into] : {std::pair(point, other), std::pair(other, point)}) {
                const double error = planes_[from].With(planes_[into]).Error(surface_.places[into]);
                // Compared with the squared tolerance: 0.002 becomes 0.000004. A tolerance of 0
                // offers nothing.
                if (error < most_) merges_.push({error, from, into, age_[from] + age_[into]});
            }
    }
    bool Fits(const Merge& merge) const {
        const auto a = Neighbours(merge.from), b = Neighbours(merge.into);
        // The ends of an inner edge share just the two points across it. An inner point has as
        // many triangles as neighbours, say 6 and 6, while on a border 3 triangles have 4
        // neighbours. `into` may lie on a border, since it stays in place.
        std::vector<std::uint32_t> shared;
        std::set_intersection(a.begin(), a.end(), b.begin(), b.end(), std::back_inserter(shared));
        // Each edge is the border of two triangles; borders of the surface stay as they are.
        if (shared.size() != 2 || around_[merge.from].size() != a.size()) return false;
        for (std::uint32_t other : a)
            if (glm::distance(surface_.places[other], surface_.places[merge.into]) > longest_) return false;
        // Round places keep their light: the normals must agree.
        if (glm::dot(surface_.normals[merge.from], surface_.normals[merge.into]) < 0.8f) return false;
        for (std::uint32_t i : around_[merge.from]) {
            Triangle moved = triangles_[i];
            // A triangle that holds both points vanishes in the merge, so its turn does not
            // matter.
            if (std::find(moved.begin(), moved.end(), merge.into) != moved.end()) continue;
            const Point before = Normal(moved);
            std::replace(moved.begin(), moved.end(), merge.from, merge.into);
            const Point after = Normal(moved);
            // Refuses a triangle that would turn by more than 60 degrees or shrink to almost
            // nothing.
            if (glm::dot(before, after) < 0.5 * glm::length(before) * glm::length(after) ||
                glm::length(after) < 1e-9)
                return false;
        }
        return true;
    }
    void Do(const Merge& merge) {
        for (std::uint32_t i : around_[merge.from]) {
            Triangle& triangle = triangles_[i];
            if (std::find(triangle.begin(), triangle.end(), merge.into) != triangle.end()) {
                // The list of `from` is being walked, so it is left alone here and cleared after
                // the loop.
                for (std::uint32_t corner : triangle)
                    if (corner != merge.from) std::erase(around_[corner], i);
                triangle = {0, 0, 0};
            } else {
                std::replace(triangle.begin(), triangle.end(), merge.from, merge.into);
                around_[merge.into].push_back(i);
            }
        }
        around_[merge.from].clear();
        // `into` inherits the planes, so later errors still count the surface around the points
        // that are gone.
        planes_[merge.into] = planes_[merge.into].With(planes_[merge.from]);
        // Outdates the older offers of this point. It must come before Offer, which stamps the new
        // ones with the current age.
        ++age_[merge.into];
        Offer(merge.into);
    }

    // Held by reference, so the surface must outlive the Simplifier.
    const Surface& surface_;
    const double most_;
    const float longest_;
    std::vector<Triangle> triangles_;
    std::vector<std::vector<std::uint32_t>> around_;  ///< the triangles at each point
    std::vector<Planes> planes_;
    std::vector<int> age_;
    std::priority_queue<Merge> merges_;
};

}  // namespace

Surface Simplified(const Surface& from, float tolerance, float longest) {
    return Simplifier(from, tolerance, longest).Run();
}

}  // namespace ZoMobile::Tools
