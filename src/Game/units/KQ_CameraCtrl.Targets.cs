namespace Orvane.Game;

// Units that should be in view: the player's hero, the opponent or boss, and enemies nearby. In a boss fight, also
// allies.
public partial class KQ_CameraCtrl
{
    /// <summary>Distance in metres up to which several enemies at once are kept in view.</summary>
    private const float NearbyEnemyDistance = 8;

    /// <summary>Distance in metres up to which the camera turns to an enemy if no other is in view.</summary>
    internal const float LargestEnemyDistance = 16;

    /// <summary>Distance in metres up to which a boss ahead of the hero is kept in view.</summary>
    private const float ReachOfBossAhead = 34;

    /// <summary>
    /// Metres beyond these distances in which a unit leaves the view step by step. Without them, the camera would jerk.
    /// </summary>
    private const float FadeOutDistance = 4;

    /// <summary>Metres above the head for the name plate.</summary>
    private const float PlateHeight = 0.6f;

    /// <summary>How far a hero who falls down can reach towards the camera, as a share of their height.</summary>
    private const float ReachWhenFloored = 0.7f;

    /// <summary>Distant enemy to which the camera has turned.</summary>
    private KQ_UnitBase? m_vDistantEnemy;

    // Horizontal directions of the camera.
    private Vector3 m_vRight;
    private Vector3 m_vAhead;

    /// <summary>Opponent in a duel.</summary>
    [NotContent]
    public KQ_UnitBase? a_vRival { get; set; }

    /// <summary>Boss whose health the panel shows.</summary>
    [NotContent]
    public KQ_UnitBase? a_vGaugeTarget { get; set; }

    /// <summary>Boss whose health the panel shows. Also includes a dead one, until it disappears.</summary>
    private KQ_UnitBase? Boss => a_vGaugeTarget.OrNull() is { Owner.ActiveInTree: true } vBoss ? vBoss : null;

    /// <summary>Living opponent or boss.</summary>
    private KQ_UnitBase? MainEnemy => LivingOrNull(a_vRival) ?? LivingOrNull(a_vGaugeTarget);

    /// <summary>
    /// Returns true if a unit is an enemy that can be attacked now, or in a moment because it is appearing.
    /// </summary>
    internal static bool IsEnemy(KQ_UIBaseEx vStage, KQ_UnitBase vTarget, KQ_UnitBase vUnit)
    {
        var isLivingEnemy = vStage.FilterUnit<KQ_AnimatableUnit>(
            vTarget,
            vUnit,
            KQ_RelationType.enemy,
            bCheckAlive: true,
            bExceptRelationNone: true
        );
        return isLivingEnemy && (vUnit.CanAttack() || vUnit is KQ_AnimatableUnit { IsAppearing: true });
    }

    private static bool IsAlly(KQ_UIBaseEx vStage, KQ_UnitBase vHero, KQ_UnitBase vUnit) =>
        vUnit != vHero
        && vStage.FilterUnit<KQ_CharacterCtrl>(vHero, vUnit, KQ_RelationType.alliance, bCheckAlive: true);

    private static bool IsInView(Camera vCamera, KQ_UnitBase vUnit)
    {
        var vPoint = vCamera.WorldToViewport(vUnit.Owner.Position + Vector3.UnitY * (vUnit.a_fHeight / 2));
        var isBehindCamera = vPoint.Z <= 0;
        return !isBehindCamera && vCamera.Viewport.Contains(new(vPoint.X, vPoint.Y));
    }

    private static KQ_UnitBase? LivingOrNull(KQ_UnitBase? vUnit) =>
        vUnit.OrNull() is { } vExisting && !vExisting.IsDead() ? vExisting : null;

    /// <summary>
    /// Fills <see cref="m_vSubjects"/> with everything that should be in view. Also tells the camera which units become
    /// transparent in front of the hero.
    /// </summary>
    /// <param name="vHero">Unit that the camera follows.</param>
    private void CollectSubjects(KQ_UnitBase vHero, Camera vCamera)
    {
        vCamera.SeeThroughObjects.Clear();
        m_iAllyCount = 0;

        // AddUnit measures along these two directions.
        var vHeading = Heading;
        m_vRight = Vector3.Transform(Vector3.UnitX, vHeading);
        m_vAhead = Vector3.Transform(Vector3.UnitZ, vHeading);

        // The hero comes first, and then the others that must be whole, because WholeSubjects is the start of the list.
        AddUnit(vHero, vHero, fReach: LargestEnemyDistance, isWhole: true);
        if (LivingOrNull(a_vRival) is { } vRival)
            AddRival(vRival, vHero);
        else if (Boss is { } vBoss)
            AddBoss(vBoss, vHero, vCamera);

        if (KQ_UIBaseEx.a_vCurrent3D.OrNull() is { } vStage)
            CollectEnemiesAndAllies(vStage, vHero, vCamera);
    }

    private void AddRival(KQ_UnitBase vRival, KQ_UnitBase vHero)
    {
        AddUnit(vRival, vHero, LargestEnemyDistance + FadeOutDistance, isWhole: true);

        // Adding the centre of the ring moves the view to the side, away from the wall. Otherwise the stands would fill
        // half the screen.
        var fCentreToRight = Vector3.Dot(a_vCenterPOS - vHero.Owner.Position, m_vRight);
        m_vSubjects.Add(new(fCentreToRight, Ahead: 0, Bottom: 0, Top: 0, IsWhole: false));
    }

    private void AddBoss(KQ_UnitBase vBoss, KQ_UnitBase vHero, Camera vCamera)
    {
        AddUnit(vBoss, vHero, LargestEnemyDistance + FadeOutDistance, isWhole: true, fReachAhead: ReachOfBossAhead);

        // A boss becomes transparent in front of the hero. The player still sees its health in the panel.
        vCamera.SeeThroughObjects.Add(vBoss.Owner);
    }

    /// <summary>
    /// Adds the enemies nearby, and in a boss fight the allies. If there is no enemy in view, adds the nearest one, and
    /// keeps it until it is too far away.
    /// </summary>
    private void CollectEnemiesAndAllies(KQ_UIBaseEx vStage, KQ_UnitBase vHero, Camera vCamera)
    {
        const float fReachNearby = NearbyEnemyDistance + FadeOutDistance;
        KQ_UnitBase? vNearestEnemy = null;
        var fNearestDistance = LargestEnemyDistance;
        var isAnyEnemyInView = false;
        foreach (var (_, vUnit) in vStage.a_dicUNIT)
        {
            if (IsEnemy(vStage, vHero, vUnit))
            {
                AddUnit(vUnit, vHero, fReachNearby, isWhole: false);
                isAnyEnemyInView |= IsInView(vCamera, vUnit);
                var fDistance = Vector3.Distance(vUnit.Owner.Position, vHero.Owner.Position);
                if (fDistance < fNearestDistance)
                {
                    vNearestEnemy = vUnit;
                    fNearestDistance = fDistance;
                }
            }
            else if (IsAlly(vStage, vHero, vUnit))
            {
                // Allies must not hide the hero.
                vCamera.SeeThroughObjects.Add(vUnit.Owner);
                if (Boss != null)
                    AddUnit(vUnit, vHero, fReachNearby, isWhole: false, isAlly: true);
            }
        }

        // The camera needs to turn to a distant enemy only if there is none in view.
        UpdateDistantEnemy(vHero, vNext: isAnyEnemyInView ? null : vNearestEnemy);
    }

    /// <summary>
    /// Adds a distant enemy, to which the camera turns. It stays the same one until it is dead or too far away.
    /// </summary>
    /// <param name="vNext">Enemy that follows then, or null if there are others in view.</param>
    private void UpdateDistantEnemy(KQ_UnitBase vHero, KQ_UnitBase? vNext)
    {
        const float fReach = LargestEnemyDistance + FadeOutDistance;
        var vCurrent = LivingOrNull(m_vDistantEnemy);
        var isKept = vCurrent != null && Vector3.Distance(vCurrent.Owner.Position, vHero.Owner.Position) <= fReach;
        var vEnemy = isKept ? vCurrent : vNext;
        m_vDistantEnemy = vEnemy;
        if (vEnemy != null)
            AddUnit(vEnemy, vHero, fReach, isWhole: false);
    }

    /// <summary>Adds a unit to the subjects if it is near enough.</summary>
    /// <param name="fReach">Distance in metres up to which the unit counts.</param>
    /// <param name="isWhole">If true, the unit must be in view from head to foot.</param>
    /// <param name="fReachAhead">Distance for a unit ahead of the hero. Null if it is the same.</param>
    private void AddUnit(
        KQ_UnitBase vUnit,
        KQ_UnitBase vHero,
        float fReach,
        bool isWhole,
        float? fReachAhead = null,
        bool isAlly = false
    )
    {
        var vFromHero = vUnit.Owner.Position - vHero.Owner.Position;
        var fDistance = vFromHero.Length();
        var fShareAhead = MathF.Max(Vector3.Dot(vFromHero, m_vAhead), 0) / MathF.Max(fDistance, 0.01f);
        var fLimit = float.Lerp(fReach, fReachAhead ?? fReach, fShareAhead);
        if (fDistance >= fLimit)
            return;

        // Over the last metres, the unit counts as if it came closer to the hero, so that the camera turns away
        // smoothly.
        vFromHero *= Math.Clamp((fLimit - fDistance) / FadeOutDistance, 0, 1);
        var fAhead = Vector3.Dot(vFromHero, m_vAhead);
        var isOpponent = isWhole && vUnit != vHero && vUnit is KQ_CharacterCtrl;
        if (isOpponent)
            fAhead -= ReachWhenFloored * vUnit.a_fHeight;

        var vSubject = new Subject(
            Vector3.Dot(vFromHero, m_vRight),
            fAhead,
            Bottom: vFromHero.Y,
            Top: vFromHero.Y + vUnit.a_fHeight + (isWhole ? PlateHeight : 0),
            isWhole
        );

        // Allies are always at the end of the list.
        if (isAlly)
        {
            m_vSubjects.Add(vSubject);
            m_iAllyCount++;
        }
        else
        {
            m_vSubjects.Insert(m_vSubjects.Count - m_iAllyCount, vSubject);
        }
    }
}
