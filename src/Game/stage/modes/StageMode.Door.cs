namespace Orvane.Game;

// How players enter a stage: NPCs in town, opening hours and invitations.
internal abstract partial class StageMode
{
    /// <summary>NPC in town who opens the menu of this mode.</summary>
    public virtual KQ_ContentsMoveNPCType EntranceNpc => KQ_ContentsMoveNPCType.count;

    /// <summary>Leads the player to that NPC, for example from a link.</summary>
    public void Visit(KQ_SquareUI vTown) => vTown.MoveToNPC(EntranceNpc);

    /// <summary>Schedule of the mode, or null if it is always open.</summary>
    public virtual KQ_BattleScheduleType? ScheduleType => null;

    /// <summary>Current phase of the schedule: whether the mode is open.</summary>
    public virtual KQ_BattleStatusType Phase => KQ_BattleStatusType.start;

    /// <summary>Schedule whose start the players wait for, or null while the mode is open.</summary>
    public KQ_BattleScheduleType? ScheduleWhileClosed => Phase == KQ_BattleStatusType.start ? null : ScheduleType;

    /// <summary>
    /// Called when another player invites the hero into a stage. Does nothing in modes that a player can't enter in
    /// this way.
    /// </summary>
    public virtual void OnInvited(KQ_SquareUI vTown, CS_FRIENDINVITE_ACK vCall, KQ_StageData vStage) { }

    /// <summary>Shows the name and channel of the stage that the player has entered.</summary>
    /// <param name="strStageName">Text key of the stage's name.</param>
    public virtual void ShowEntranceMessage(Label vLabel, string? strStageName, int iChannel) =>
        vLabel.SetFormat("text_key_ui_entrance_msg", new LocalizedText(strStageName), iChannel);

    /// <summary>True if this mode hides some parts of a scene that it shares with other modes.</summary>
    public virtual bool HidesSceneParts(KQ_StageObjCtrl vParts) => false;
}
