namespace Orvane.Game;

// Who matters to the player: whom he fights, who strikes him, and in a fight against a chief his mates.
public partial class KQ_CameraCtrl
{
    // Whoever is further away than so many metres is not yet fought with.
    private const float PackWithin = 8;

    /// <summary>It turns to a foe who is nearer.</summary>
    internal const float Reach = 16;

    // A chief ahead stays in the picture for longer. Whoever goes leaves it by and by, over the last metres.
    private const float ReachAhead = 34,
        LastMetres = 4;

    // Over a head hangs its plate.
    private const float PlateHeight = 0.6f;

    // Of his height, how far a floored hero may reach towards the camera.
    private const float FallsOver = 0.7f;

    private KQ_UnitBase? m_vFound;
    private Vector3 m_vRight,
        m_vAhead;

    [NotContent]
    public KQ_UnitBase? a_vRival { get; set; }

    /// <summary>Whose life the panel shows.</summary>
    [NotContent]
    public KQ_UnitBase? a_vGaugeTarget { get; set; }

    private KQ_UnitBase? Chief => a_vGaugeTarget.OrNull() is { Owner.ActiveInTree: true } vChief ? vChief : null;

    private KQ_UnitBase? Faced => Living(a_vRival) ?? Living(a_vGaugeTarget);

    private void CollectWhoMatters(KQ_UnitBase vTarget, Camera vCamera)
    {
        vCamera.SeeThroughObjects.Clear();
        m_iMates = 0;
        var vHeading = Heading;
        (m_vRight, m_vAhead) = (Vector3.Transform(Vector3.UnitX, vHeading), Vector3.Transform(Vector3.UnitZ, vHeading));
        Add(vTarget, vTarget, Reach, Reach, bWhole: true);
        var vRival = Living(a_vRival);
        if (vRival != null)
        {
            Add(vRival, vTarget, Reach + LastMetres, Reach + LastMetres, bWhole: true);

            // At the wall of their ring it leans towards the sand, or the stands would fill half the picture.
            m_vMatters.Add(new(Vector3.Dot(a_vCenterPOS - vTarget.Owner.Position, m_vRight), 0, 0, 0, IsWhole: false));
        }

        // Until he has fallen and is gone. His life is on the panel, so nobody overlooks him where the hero shows
        // through.
        if (vRival == null && Chief is { } vChief)
        {
            Add(vChief, vTarget, Reach + LastMetres, ReachAhead, bWhole: true);
            vCamera.SeeThroughObjects.Add(vChief.Owner);
        }

        if (KQ_UIBaseEx.a_vCurrent3D.OrNull() is not { } vStage)
            return;

        var (vNearest, fNearest) = ((KQ_UnitBase?)null, Reach);
        foreach (var (_, vUnit) in vStage.a_dicUNIT)
        {
            var bFoe = IsEnemy(vStage, vTarget, vUnit);
            var bMate = !bFoe && IsMate(vStage, vTarget, vUnit);
            if (bMate)
                vCamera.SeeThroughObjects.Add(vUnit.Owner);

            if (bFoe || bMate && Chief != null)
                Add(vUnit, vTarget, PackWithin + LastMetres, PackWithin + LastMetres, bWhole: false, bMate);

            if (!bFoe)
                continue;

            var fApart = Vector3.Distance(vUnit.Owner.Position, vTarget.Owner.Position);
            if (IsInView(vCamera, vUnit))
                fNearest = 0;
            else if (fApart < fNearest)
                (vNearest, fNearest) = (vUnit, fApart);
        }

        // It turns to the nearest foe when none is in the picture, and stays with him until he is out of reach.
        var vFound = Living(m_vFound);
        if (vFound == null || Vector3.Distance(vFound.Owner.Position, vTarget.Owner.Position) > Reach + LastMetres)
            vFound = fNearest > 0 ? vNearest : null;

        m_vFound = vFound;
        if (vFound != null)
            Add(vFound, vTarget, Reach + LastMetres, Reach + LastMetres, bWhole: false);
    }

    private static bool IsInView(Camera vCamera, KQ_UnitBase vUnit)
    {
        var vSeen = vCamera.WorldToViewport(vUnit.Owner.Position + Vector3.UnitY * (vUnit.a_fHeight / 2));
        return vSeen.Z > 0 && vCamera.Viewport.Contains(new(vSeen.X, vSeen.Y));
    }

    private static KQ_UnitBase? Living(KQ_UnitBase? vUnit) => vUnit.OrNull()?.IsDead() == false ? vUnit : null;

    private void Add(
        KQ_UnitBase vUnit,
        KQ_UnitBase vTarget,
        float fReach,
        float fReachAhead,
        bool bWhole,
        bool bMate = false
    )
    {
        var vWay = vUnit.Owner.Position - vTarget.Owner.Position;
        var (fApart, fAhead) = (vWay.Length(), Vector3.Dot(vWay, m_vAhead));
        var fFurthest = float.Lerp(fReach, fReachAhead, MathF.Max(fAhead, 0) / MathF.Max(fApart, 0.01f));
        if (fApart >= fFurthest)
            return;

        vWay *= Math.Clamp((fFurthest - fApart) / LastMetres, 0, 1);
        fAhead =
            Vector3.Dot(vWay, m_vAhead)
            - (bWhole && vUnit != vTarget && vUnit is KQ_CharacterCtrl ? FallsOver * vUnit.a_fHeight : 0);
        m_vMatters.Insert(
            m_vMatters.Count - (bMate ? 0 : m_iMates),
            new(
                Vector3.Dot(vWay, m_vRight),
                fAhead,
                vWay.Y,
                vWay.Y + vUnit.a_fHeight + (bWhole ? PlateHeight : 0),
                bWhole
            )
        );
        m_iMates += bMate ? 1 : 0;
    }

    // Those who are about to land count too.
    internal static bool IsEnemy(KQ_UIBaseEx vStage, KQ_UnitBase vTarget, KQ_UnitBase vUnit) =>
        vStage.FilterUnit<KQ_AnimatableUnit>(
            vTarget,
            vUnit,
            KQ_RelationType.enemy,
            bCheckAlive: true,
            bExceptRelationNone: true
        ) && (vUnit.CanAttack() || vUnit is KQ_AnimatableUnit { IsLanding: true });

    private static bool IsMate(KQ_UIBaseEx vStage, KQ_UnitBase vTarget, KQ_UnitBase vUnit) =>
        vUnit != vTarget
        && vStage.FilterUnit<KQ_CharacterCtrl>(vTarget, vUnit, KQ_RelationType.alliance, bCheckAlive: true);
}
