namespace Orvane.Game;

// What a start and a clear count for.
internal abstract partial class DungeonMode
{
    /// <summary>It is not begun with a full bag.</summary>
    public virtual bool BringsGear => false;

    protected abstract KQ_MissionConditionType Attempt { get; }

    public void OnPaid() => KQ_MissionMGR.a_inst.AddMissionValue(Attempt, 1);

    public virtual void OnCleared(KQ_StageData vRow) { }
}
