/*
 * Builds a preview figure from race and class when the component is created, then dresses it if
 * one was made.
 */
#include "login/characters/standing_figure.h"

#include "login/characters/preview_figure.h"

namespace ZoMobile {

void StandingFigure::OnCreated() {
    constexpr std::string_view Tag = "ZOMOBILE_FIGURE";
    if (SceneObject* figure = MakePreviewFigure(Owner(), "Figure", race, classId, Tag))
        DressPreviewFigure(*figure, equipment, Tag);
}

}  // namespace ZoMobile
