namespace Orvane.Game;

// The way in: who offers it in the town, its hours, invitations, and what whoever comes in finds.
internal abstract partial class StageMode
{
    /// <summary>Who in the town offers it.</summary>
    public virtual KQ_ContentsMoveNPCType EntranceNpc => KQ_ContentsMoveNPCType.count;

    /// <summary>Leads there from the list of places or from a link.</summary>
    public void Visit(KQ_SquareUI vTown) => vTown.MoveToNPC(EntranceNpc);

    /// <summary>What has no timetable is always open.</summary>
    public virtual KQ_BattleScheduleType? ScheduleType => null;

    public virtual KQ_BattleStatusType Phase => KQ_BattleStatusType.start;

    /// <summary>The timetable that it is waiting for; none while it is open.</summary>
    public KQ_BattleScheduleType? ScheduleWhileClosed => Phase == KQ_BattleStatusType.start ? null : ScheduleType;

    /// <summary>Another player asks the hero to come. Where nobody can follow, the town keeps quiet.</summary>
    public virtual void OnInvited(KQ_SquareUI vTown, CS_FRIENDINVITE_ACK vCall, KQ_StageData vStage) { }

    /// <summary>Those parts of the scene are for another kind.</summary>
    public virtual bool HidesSceneParts(KQ_StageObjCtrl vParts) => false;
}
