namespace Orvane.Game;

// What a start and a clear count for.
internal abstract partial class DungeonMode
{
    /// <summary>It is not begun with a full bag.</summary>
    public virtual bool BringsGear => false;

    /// <summary>The deed for which missions count a start.</summary>
    protected virtual KQ_MissionConditionType? Attempt => null;

    public void OnPaid()
    {
        if (Attempt is { } eDeed)
            KQ_MissionMGR.a_inst.AddMissionValue(eDeed, 1);
    }

    public virtual void OnCleared(KQ_StageData vRow) { }
}
