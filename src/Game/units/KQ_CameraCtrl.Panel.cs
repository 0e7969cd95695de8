namespace Orvane.Game;

// Who stands under the panel's buttons is not seen. So it looks aside until all who fight with or beside its target have come out from
// under them, and steps back from a chief with whom many fight.
public partial class KQ_CameraCtrl
{
    // The buttons fill the lower right corner below a slanting line, to which half a figure is added. In units of the interface.
    private const float ButtonsWidth = 450, ButtonsHeight = 430, ButtonsSlant = 580;

    // Whoever is further away than so many metres is not yet fought with.
    private const float PackWithin = 8;

    // Of half the picture's width, since its target would come under the lists on the left.
    private const float FurthestAside = 0.45f;

    // Of the picture's width, from its left edge.
    private const float RoomForChief = 0.4f;

    // For each mate beside whom its target fights a chief.
    private const float StepBack = 0.8f;

    // Foes may move so many metres before it looks back.
    private const float AsideSlack = 1.5f;

    private const float AsideRate = 4;

    // Metres to the right: where it goes, where it is, and how fast.
    private float m_fAsideGoal, m_fAside, m_fAsideSpeed;

    private void LookAside(KQ_UnitBase vTarget)
    {
        var (fLeast, fMost, bFights) = (0f, 0f, false);
        if (!a_bBesideWindow && KQ_UIBaseEx.a_vCurrent3D.OrNone() is { } vStage && Owner.Get<Camera>().OrNone() is { } vCamera)
        {
            fMost = FurthestAside * m_fDistance * vCamera.Opening.X;
            foreach (var (_, vUnit) in vStage.a_dicUNIT)
            {
                var bMate = a_vChief.Exists() && IsMate(vStage, vTarget, vUnit);
                if (!(bMate || IsFoe(vStage, vTarget, vUnit)) || Apart(vUnit, vTarget) > PackWithin)
                    continue;

                var vSeen = vCamera.WorldToViewport(vUnit.Owner.Position + Vector3.UnitY * (vUnit.a_fHeight / 2));
                fLeast = MathF.Max(fLeast, m_fAside + Covered(vCamera, vSeen));

                // Nobody on the left leaves the picture for it, and no chief comes under the lists.
                var fWidth = 2 * vCamera.Opening.X * vSeen.Z;
                var fRoom = m_fAside + vSeen.X * fWidth;
                if (fRoom > 0)
                    fMost = MathF.Min(fMost, MathF.Max(fRoom - (vUnit == a_vChief ? RoomForChief * fWidth : 0), 0));

                bFights = true;
            }
        }

        fLeast = MathF.Min(fLeast, fMost);
        m_fAsideGoal = bFights ? Math.Clamp(m_fAsideGoal, fLeast, MathF.Min(fLeast + AsideSlack, fMost)) : 0;
        m_fAsideSpeed += AsideRate * (AsideRate * (m_fAsideGoal - m_fAside) - 2 * m_fAsideSpeed) * Passed;
        m_fAside += m_fAsideSpeed * Passed;
    }

    /// <summary>How many metres a point must go to the left to come out from under the buttons. Below 0 it is out.</summary>
    private static float Covered(Camera vCamera, Vector3 vSeen)
    {
        var fHeight = vSeen.Y * Engine.Screen.Size.Y;
        var fWidth = fHeight < ButtonsHeight ? MathF.Min(ButtonsSlant - MathF.Max(fHeight, 0), ButtonsWidth) : 0;
        return (vSeen.X - 1 + fWidth / Engine.Screen.Size.X) * 2 * vCamera.Opening.X * vSeen.Z;
    }

    private static bool IsFoe(KQ_UIBaseEx vStage, KQ_UnitBase vTarget, KQ_UnitBase vUnit) => vStage.FilterUnit<KQ_AnimatableUnit>(
        vTarget, vUnit, KQ_RelationType.enemy, bCheckAttackable: true, bCheckAlive: true, bExceptRelationNone: true);

    private static bool IsMate(KQ_UIBaseEx vStage, KQ_UnitBase vTarget, KQ_UnitBase vUnit) =>
        vUnit != vTarget && vStage.FilterUnit<KQ_CharacterCtrl>(vTarget, vUnit, KQ_RelationType.alliance, bCheckAlive: true);

    /// <summary>How many metres nearer than its target the mates fight with it, and how far it steps back for their number.</summary>
    private static (float Near, float Back) MakeRoomForMates(KQ_UnitBase vTarget, Vector3 vAhead)
    {
        var (fNear, fBack) = (0f, 0f);
        if (KQ_UIBaseEx.a_vCurrent3D.OrNone() is not { } vStage)
            return default;

        foreach (var (_, vUnit) in vStage.a_dicUNIT)
        {
            if (!IsMate(vStage, vTarget, vUnit))
                continue;

            // Whoever runs off leaves the picture by and by.
            var vWay = vUnit.Owner.Position - vTarget.Owner.Position;
            var fShare = Math.Clamp((PackWithin - vWay.Length()) / LastMetres, 0, 1);
            (fNear, fBack) = (MathF.Min(fNear, Vector3.Dot(vWay, vAhead) * fShare), fBack + StepBack * fShare);
        }

        return (fNear, fBack);
    }

    private static bool IsInView(Camera vCamera, KQ_UnitBase vUnit)
    {
        var vSeen = vCamera.WorldToViewport(vUnit.Owner.Position);
        return vSeen.Z > 0 && vCamera.Viewport.Contains(new(vSeen.X, vSeen.Y)) && Covered(vCamera, vSeen) < 0;
    }
}
