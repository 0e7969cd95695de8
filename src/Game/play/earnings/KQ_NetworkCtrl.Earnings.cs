namespace Orvane.Game;

// The room's answers to the gains that the panel has saved. A refusal ends the player's run.
public partial class KQ_NetworkCtrl
{
    public virtual void OnCS_SAVE_STAGE_RESOURCE(KQ_Session? vHOST, CS_SAVESTAGERESOURCE_ACK vMSG)
    {
        if (vHOST == null || CurrentScreen is not KQ_PlayUI vStage)
            return;

        var vPanel = vStage.a_vGamePanel.OrNull();
        if (vMSG.nResult == 0)
        {
            vPanel?.a_dicSavePacket.Remove(vMSG.nIndex);
            vPanel?.SetSavedResource(vMSG.lExp, vMSG.lGold);
            if (vStage.Mode is LiveRaidMode)
                vStage.SetEarningsFromRoom(vMSG.lGold, vMSG.lExp);
        }
        else
        {
            vPanel?.SetSavedResource(long.MaxValue, long.MaxValue);
            TellSaveRefused(vStage);
        }
    }

    public virtual void OnCS_SAVE_STAGE_ITEM(KQ_Session? vHOST, CS_SAVESTAGEITEM_ACK vMSG)
    {
        if (vHOST == null || CurrentScreen is not KQ_PlayUI vStage)
            return;

        if (vMSG.nResult != 0)
        {
            TellSaveRefused(vStage);
            return;
        }

        foreach (var vItem in KQ_GamePanelCtrl.Drops.Where(vItem => vItem.a_iSavedIndex == vMSG.nIndex))
        {
            vStage.a_vGamePanel.OrNull()?.a_dicSavePacket.Remove(vMSG.nIndex);
            vItem.a_lGUID = vMSG.lGUID;
        }
    }

    private static void TellSaveRefused(KQ_PlayUI vStage)
    {
        Callback?[] vLeave = [new Callback(vStage, nameof(KQ_PlayUI.ShowExitResultWindow), false)];
        vStage.MessageBox(
            KQ_MBType.OneButton,
            Localization.Get("text_key_error_connect"),
            ["text_key_ui_ok"],
            [vLeave, vLeave],
            bTimer: true
        );
    }
}
