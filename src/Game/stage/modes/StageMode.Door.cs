namespace Orvane.Game;

// The way in: who offers it in the town, its hours, invitations, and what whoever comes in finds.
internal abstract partial class StageMode
{
    /// <summary>Who in the town offers it.</summary>
    public virtual KQ_ContentsMoveNPCType Keeper => KQ_ContentsMoveNPCType.count;

    /// <summary>Leads there from the list of places or from a link. A mode that nobody in the town keeps opens its own menu.</summary>
    public virtual void Visit(KQ_SquareUI vTown) => vTown.MoveToNPC(Keeper);

    /// <summary>What has no timetable is always open.</summary>
    public virtual KQ_BattleScheduleType? Timetable => null;

    public virtual KQ_BattleStatusType Phase => KQ_BattleStatusType.start;

    /// <summary>The timetable that it is waiting for; none while it is open.</summary>
    public KQ_BattleScheduleType? ClosedUntil => Phase == KQ_BattleStatusType.start ? null : Timetable;

    /// <summary>Leaving for another channel takes a countdown.</summary>
    public virtual bool HoldsBack => false;

    /// <summary>Another player asks the hero to come. Where nobody can follow, the town keeps quiet.</summary>
    public virtual void OnInvited(KQ_SquareUI vTown, CS_FRIENDINVITE_ACK vCall, KQ_StageData vStage) { }

    /// <summary>The hero follows an invitation, and so passes by the menu that loads what he will see.</summary>
    public virtual void OnFollowing() { }

    /// <summary>The line that greets whoever comes into a field.</summary>
    public virtual void Greet(Label? vLine, string? strPlaceKEY, int iRoom) =>
        vLine.OrNone()?.SetFormat("text_key_ui_entrance_msg", new LocalText(strPlaceKEY), iRoom);

    /// <summary>Those parts of the scene are for another kind.</summary>
    public virtual bool Clears(KQ_StageObjCtrl vParts) => false;
}
