namespace Orvane.Game;

/// <summary>
/// Leads a hero who has strayed from the fight back to the nearest foe, who may wait at home for him.
/// </summary>
public sealed class EnemyTrail : KQ_CompBase
{
    [AssetName(typeof(SceneObject))]
    public const string Template = "Prefabs/Ways/trail";

    private const float SecondsAstray = 3;

    /// <summary>Has the arrows, and is put where they lead.</summary>
    [Needed]
    public SceneObject m_vGoal = null!;

    private float m_fAstray;

    protected override void OnFrame()
    {
        base.OnFrame();
        m_fAstray = FindNearest() > KQ_CameraCtrl.Reach ? m_fAstray + Time.Delta : 0;
        m_vGoal.SetActive(m_fAstray > SecondsAstray);
    }

    /// <summary>Puts the goal there, and answers how far that is.</summary>
    private float? FindNearest()
    {
        if (Stage.OrNull() is not { } vStage || vStage.a_vMainChar.OrNull() is not { } vHero)
            return null;

        float? fNearest = null;
        foreach (var (_, vUnit) in vStage.a_dicUNIT)
        {
            if (
                KQ_CameraCtrl.IsEnemy(vStage, vHero, vUnit)
                && Vector3.Distance(vUnit.Owner.Position, vHero.Owner.Position) is var fApart
                && !(fApart >= fNearest)
            )
            {
                (fNearest, m_vGoal.Position) = (fApart, vUnit.Owner.Position);
            }
        }

        return fNearest;
    }
}
