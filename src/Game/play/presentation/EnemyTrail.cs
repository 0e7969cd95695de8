namespace Orvane.Game;

/// <summary>
/// Shows the way to the nearest enemy if the hero has gone so far from the fight that no enemy is in sight.
/// </summary>
public sealed class EnemyTrail : KQ_CompBase
{
    [AssetName(typeof(SceneObject))]
    public const string Template = "Prefabs/Ways/trail";

    /// <summary>Distance in metres from which an enemy is out of sight.</summary>
    private const float SightDistance = 16;

    // The way appears after this many seconds without an enemy in sight.
    private const float SecondsUntilShown = 3;

    /// <summary>End of the way, which contains its arrows. Moves with the nearest enemy.</summary>
    [Needed]
    public SceneObject m_vGoal = null!;

    private float m_fSecondsWithoutEnemy;

    protected override void OnFrame()
    {
        base.OnFrame();
        var isEnemyFar = MoveGoalToNearestEnemy() > SightDistance;
        m_fSecondsWithoutEnemy = isEnemyFar ? m_fSecondsWithoutEnemy + Time.Delta : 0;
        m_vGoal.SetActive(m_fSecondsWithoutEnemy > SecondsUntilShown);
    }

    /// <summary>
    /// Moves the goal to the enemy who is nearest to the hero. Returns their distance, or null if there is no enemy.
    /// </summary>
    private float? MoveGoalToNearestEnemy()
    {
        if (Stage is not { } vStage || vStage.a_vMainChar.OrNull() is not { } vHero)
            return null;

        float? fNearest = null;
        foreach (var (_, vUnit) in vStage.a_dicUNIT)
        {
            if (!IsEnemy(vStage, vHero, vUnit))
                continue;

            var fDistance = Vector3.Distance(vUnit.Owner.Position, vHero.Owner.Position);
            if (fNearest == null || fDistance < fNearest)
            {
                fNearest = fDistance;
                m_vGoal.Position = vUnit.Owner.Position;
            }
        }

        return fNearest;
    }

    /// <summary>
    /// Returns true if a unit is an enemy that can be attacked now, or in a moment because it is appearing.
    /// </summary>
    private static bool IsEnemy(KQ_UIBaseEx vStage, KQ_UnitBase vHero, KQ_UnitBase vUnit)
    {
        var isLivingEnemy = vStage.FilterUnit<KQ_AnimatableUnit>(
            vHero,
            vUnit,
            KQ_RelationType.enemy,
            bCheckAlive: true,
            bExceptRelationNone: true
        );
        return isLivingEnemy && (vUnit.CanAttack() || vUnit is KQ_AnimatableUnit { IsAppearing: true });
    }
}
