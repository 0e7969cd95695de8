namespace Orvane.Game;

// Messages about live raids and trials.
public partial class KQ_NetworkCtrl
{
    /// <summary>Enters the room that the service has assigned to a live raid, or says that it was refused.</summary>
    public virtual void OnCS_REALTIMERAIDSTART_ACK(KQ_Session? vHOST, CS_RAIDSTART_ACK vMSG)
    {
        if (vHOST == null)
            return;

        bool bRefused = vMSG.btResult != 0;
        if (bRefused)
        {
            // In spite of its name, this text fits all errors: it only says that something went wrong.
            CurrentScreen?.ShowMessage(Localization.Format("text_key_ui_costume_api_error_code", vMSG.btResult));
            return;
        }

        MoveGameRoom(vMSG.nGroup, vMSG.nMapID, vMSG.strIP, vMSG.nPort);
        CurrentScreen?.RealTimeRaidStartACK();
    }

    public virtual void OnCS_REALTIMERAIDHOST_ACK(KQ_Session? vHOST, CS_RAIDHOST_ACK vMSG) =>
        CurrentScreen?.RealTimeRaidHostACK(vMSG);

    public virtual void OnCS_CONQUESTSTATUS_ACK(KQ_Session? vHOST, CS_CONQUESTSTATUS_ACK vMSG)
    {
        if (vHOST != null)
            CurrentScreen?.OnConquestStatus(vMSG);
    }

    /// <summary>Passes the players who can be invited to the list on the current screen.</summary>
    public virtual void OnCS_INVITELIST_ACK(KQ_Session? vHOST, CS_INVITELIST_ACK vMSG)
    {
        if (CurrentScreen is KQ_RealTimeRaidUI vRaidRoom)
        {
            vRaidRoom.a_vRealTimeRaidInviteCtrl.OrNull()?.OnCS_INVITELIST_ACK(vMSG);
            return;
        }

        if (CurrentScreen is not KQ_PlayUI vStage || !vStage.a_vGamePanel.Exists())
            return;

        var vPlayerList = vStage.Mode.FindPlayerList(vStage.a_vGamePanel).OrNull();
        vPlayerList?.a_vInvitePlayerListCtrl.OrNull()?.OnCS_INVITELIST_ACK(vMSG);
    }
}
