namespace Orvane.Game;

// The messages of arena, duel, battlefield and free fight.
public partial class KQ_NetworkCtrl
{
    public virtual void OnCS_PVP_ACK(KQ_Session? vHOST, CS_PVP_ACK vMSG)
    {
        if (vHOST != null && vMSG.btResult == 0)
            MoveGameRoom(vMSG.nGroup, vMSG.nMapID, vMSG.strIP, vMSG.nPort);
        vHOST?.OnCS_PVP_ACK(vMSG);
    }

    public virtual void OnCS_RTDUEL_ANSER_ACK(KQ_Session? vHOST, CS_RTDUEL_ANSWER_ACK vMSG)
    {
        if (vHOST != null && vMSG.btResult == 0)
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

    public virtual void OnCS_MELEESTARTTIME_ACK(KQ_Session? vHOST, CS_MELEESTARTTIME_ACK vMSG)
    {
        if (vHOST == null)
            return;
        KQ_ResMGR.a_inst.a_iMeleeStart = [.. vMSG.iStart];
        KQ_ResMGR.a_inst.a_iMeleeDuration = [.. vMSG.iDuration];
    }

    public virtual void OnCS_BOTADD_ACK(KQ_Session? vHOST, CS_BOTADD_ACK vMSG)
    {
        if (CurrentScreen is KQ_PlayUI { Mode: FreeFightMode } vStage)
            vStage.MeleeBotAdd(vMSG.lUnitID, vMSG.btTeam);
    }
}
