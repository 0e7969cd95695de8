namespace Orvane.Game;

// The messages of raids and subjugations.
public partial class KQ_NetworkCtrl
{
    public virtual void OnCS_REALTIMERAIDSTART_ACK(KQ_Session? vHOST, CS_RAIDSTART_ACK vMSG)
    {
        if (vHOST == null)
            return;
        if (vMSG.btResult != 0)
        {
            string strRefusal = Localization.Format("text_key_ui_costume_api_error_code", vMSG.btResult);
            Screen?.Tell(strRefusal);
            return;
        }

        MoveGameRoom(vMSG.nGroup, vMSG.nMapID, vMSG.strIP, vMSG.nPort);
        Screen?.RealTimeRaidStartACK();
    }

    public virtual void OnCS_REALTIMERAIDHOST_ACK(KQ_Session? vHOST, CS_RAIDHOST_ACK vMSG) => Screen?.RealTimeRaidHostACK(vMSG);

    public virtual void OnCS_GUESTCOMING_ACK(KQ_Session? vHOST, CS_GUESTCOMING_ACK vMSG) =>
        (Screen as KQ_UIBaseMMO).OrNone()?.OnGuestComing(vMSG);

    public virtual void OnCS_CONQUESTSTATUS_ACK(KQ_Session? vHOST, CS_CONQUESTSTATUS_ACK vMSG)
    {
        if (vHOST != null)
            Screen?.OnConquestStatus(vMSG);
    }

    public virtual void OnCS_INVITELIST_ACK(KQ_Session? vHOST, CS_INVITELIST_ACK vMSG)
    {
        if (Screen is KQ_RealTimeRaidUI vRoom)
            vRoom.a_vRealTimeRaidInviteCtrl.OrNone()?.OnCS_INVITELIST_ACK(vMSG);
        else if (Screen is KQ_PlayUI vStage && vStage.a_vGamePanel.OrNone() is { } vPanel)
            vStage.Mode.ListOf(vPanel).OrNone()?.a_vInvitePlayerListCtrl.OrNone()?.OnCS_INVITELIST_ACK(vMSG);
    }
}
