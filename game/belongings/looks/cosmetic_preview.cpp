/*
 * Joins the stage that holds a look with the picture that renders it. Rendering runs from
 * show_look until clear, and the camera is framed again when the look, the widget's size or the
 * stage's content changes.
 */
#include "game/belongings/looks/cosmetic_preview.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/table/board/pawns/pawn_portrait.h"

CosmeticPreview::CosmeticPreview() : _stage(make_world().add<CosmeticPreviewStage>())
{
    set_pointer_mode(PointerMode::IGNORE);
    light_up(*world());
    world()->set_update(WorldView::Update::OFF);
    _stage.reframed.connect(this, &CosmeticPreview::frame);
}

void CosmeticPreview::show_look(const CosmeticPreviewPayload& payload, int camp_seat, double spin)
{
    _stage.show_look(payload, camp_seat);
    _stage.set_auto_spin(Motion::loops() ? spin : 0);
    world()->set_update(WorldView::Update::ALWAYS);
    frame();
}

void CosmeticPreview::clear()
{
    _stage.set_auto_spin(0);
    _stage.clear();
    world()->set_update(WorldView::Update::OFF);
}

void CosmeticPreview::frame()
{
    // A height of 0 would make the ratio infinite. resize() frames again once there is one.
    if (size().y > 0)
        _stage.frame(*world()->camera(), size().x / size().y);
}

void CosmeticPreview::resize()
{
    WorldPicture::resize();
    frame();
}
