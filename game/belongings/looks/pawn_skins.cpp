/*
 * Builds one mesh for a pawn from the first part of a toy's plan, its baked model if there is one,
 * and the seat's sign. Two surfaces keep the seat's colour apart from the accents.
 */
#include "game/belongings/looks/pawn_skins.h"
#include "game/belongings/looks/toy.h"
#include "game/interface/widgets/kit/seat_sign.h"
#include "game/table/board/pawns/pawn_skin_look.h"

PawnSkin drawn_pawn_skin(std::string_view id, int seat)
{
    const ToyPlan* plan = Toy::plan_of(id);
    // Without a crown height there is no place for the sign.
    if (!plan || plan->crown <= 0)
        return {};
    return {mesh(fmt::format("{} {}", id, seat), [plan, seat](MeshBuilder& b) {
        const ToyPlan::Part& body = plan->parts.front();
        b.surface("camp", plan->is_chalk ? PawnSkinLook::skin_matte() : nullptr);
        ToyPlan::build(b, body, -1, ToyPlan::SEAT);
        if (plan->model)
            BakedModel::build(b, plan->model->camp);
        b.surface("accent", Toy::paint_of(body, true));
        ToyPlan::build(b, body, -1, ToyPlan::OTHERS);
        if (plan->model)
            BakedModel::build(b, plan->model->accent);
        auto sign = SeatSign::outline(seat);
        for (Vec2& point : sign)
            point *= 0.027f;
        // Lifted slightly above the crown so that the two surfaces don't flicker through each
        // other.
        b.color(Color::hex("#FFF6E3")).at({0, float(plan->crown) + 0.0015f, float(plan->crown_z)}).polygon(sign);
    })};
}
