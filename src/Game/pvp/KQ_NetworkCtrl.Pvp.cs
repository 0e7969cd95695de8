namespace Orvane.Game;

// Messages about arena, duels, battlefield and free fights.
public partial class KQ_NetworkCtrl
{
    /// <summary>Moves the room session to the room of an arena match, if the room server has assigned one.</summary>
    public virtual void OnCS_PVP_ACK(KQ_Session? vHOST, CS_PVP_ACK vMSG)
    {
        if (vHOST != null && vMSG.btResult == 0)
            MoveGameRoom(vMSG.nGroup, vMSG.nMapID, vMSG.strIP, vMSG.nPort);

        vHOST?.OnCS_PVP_ACK(vMSG);
    }

    /// <summary>Moves the room session to the room of a duel, if the challenge was accepted.</summary>
    public virtual void OnCS_RTDUEL_ANSER_ACK(KQ_Session? vHOST, CS_RTDUEL_ANSWER_ACK vMSG)
    {
        if (vHOST != null && vMSG.btResult == DuelAnswer.Accepted)
            MoveGameRoom(vMSG.nGroup, vMSG.nMapID, vMSG.strIP, vMSG.nPort);

        vHOST?.OnCS_RTDUEL_ANSWER_ACK(vMSG);
    }

    public virtual void OnCS_RTDUEL_INVITE_ACK(KQ_Session? vHOST, CS_RTDUEL_INVITE_ACK vMSG) =>
        vHOST?.OnCS_RTDUEL_INVITE_ACK(vMSG);

    public virtual void OnCS_KICKVOTE_START_ACK(KQ_Session? vHOST, CS_KICKVOTESTART_ACK vMSG) =>
        vHOST?.OnCS_KICKVOTESTART_ACK(vMSG);

    public virtual void OnCS_KICKVOTE_ACK(KQ_Session? vHOST, CS_KICKVOTE_ACK vMSG) => vHOST?.OnCS_KICKVOTE_ACK(vMSG);

    public virtual void OnCS_BATTLEFIELDSTATUS_ACK(KQ_Session? vHOST, CS_BATTLEFIELDSTATUS_ACK vMSG)
    {
        if (vHOST != null)
            CurrentScreen?.ResetBattleFieldState(vMSG);
    }

    public virtual void OnCS_FREEFIGHTSTATUS_ACK(KQ_Session? vHOST, CS_MELEESTATUS_ACK vMSG)
    {
        if (vHOST != null)
            CurrentScreen?.ResetFreeFightState(vMSG);
    }

    /// <summary>Notes when the melee opens.</summary>
    public virtual void OnCS_MELEESTARTTIME_ACK(KQ_Session? vHOST, CS_MELEESTARTTIME_ACK vMSG)
    {
        if (vHOST == null)
            return;

        KQ_ResMGR.a_inst.a_iMeleeStart = [.. vMSG.iStart];
        KQ_ResMGR.a_inst.a_iMeleeDuration = [.. vMSG.iDuration];
    }

    /// <summary>Adds a bot to a free fight that has too few players.</summary>
    public virtual void OnCS_BOTADD_ACK(KQ_Session? vHOST, CS_BOTADD_ACK vMSG)
    {
        if (CurrentScreen is KQ_PlayUI { Mode: FreeFightMode } vStage)
            vStage.MeleeBotAdd(vMSG.lUnitID, vMSG.btTeam);
    }
}
