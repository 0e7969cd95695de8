namespace Orvane.Game;

// Messages about live raids and trials.
public partial class KQ_NetworkCtrl
{
    public virtual void OnCS_REALTIMERAIDSTART_ACK(KQ_Session? vHOST, CS_RAIDSTART_ACK vMSG)
    {
        if (vHOST == null)
            return;

        bool bRefused = vMSG.btResult != 0;
        if (bRefused)
        {
            Screen?.Tell(Localization.Format("text_key_ui_costume_api_error_code", vMSG.btResult));
            return;
        }

        MoveGameRoom(vMSG.nGroup, vMSG.nMapID, vMSG.strIP, vMSG.nPort);
        Screen?.RealTimeRaidStartACK();
    }

    public virtual void OnCS_REALTIMERAIDHOST_ACK(KQ_Session? vHOST, CS_RAIDHOST_ACK vMSG) =>
        Screen?.RealTimeRaidHostACK(vMSG);

    public virtual void OnCS_GUESTCOMING_ACK(KQ_Session? vHOST, CS_GUESTCOMING_ACK vMSG) =>
        (Screen as KQ_UIBaseMMO).OrNone()?.OnGuestComing(vMSG);

    public virtual void OnCS_CONQUESTSTATUS_ACK(KQ_Session? vHOST, CS_CONQUESTSTATUS_ACK vMSG)
    {
        if (vHOST != null)
            Screen?.OnConquestStatus(vMSG);
    }

    /// <summary>Passes the players who can be invited to the list on the current screen.</summary>
    public virtual void OnCS_INVITELIST_ACK(KQ_Session? vHOST, CS_INVITELIST_ACK vMSG)
    {
        if (Screen is KQ_RealTimeRaidUI vRaidRoom)
        {
            vRaidRoom.a_vRealTimeRaidInviteCtrl.OrNone()?.OnCS_INVITELIST_ACK(vMSG);
            return;
        }

        if (Screen is not KQ_PlayUI vStage || !vStage.a_vGamePanel.Exists())
            return;

        var vPlayerList = vStage.Mode.ListOf(vStage.a_vGamePanel).OrNone();
        vPlayerList?.a_vInvitePlayerListCtrl.OrNone()?.OnCS_INVITELIST_ACK(vMSG);
    }
}
