namespace Orvane.Game;

// Replies of the room to the earnings that the in-game display has saved. If the room refuses them, the player has to
// leave the stage.
public partial class KQ_NetworkCtrl
{
    /// <summary>Called when the room has saved gold and experience, or has refused to.</summary>
    public virtual void OnCS_SAVE_STAGE_RESOURCE(KQ_Session? vHOST, CS_SAVESTAGERESOURCE_ACK vMSG)
    {
        if (vHOST == null || CurrentScreen is not KQ_PlayUI vStage)
            return;

        var vPanel = vStage.a_vGamePanel.OrNull();
        if (vMSG.nResult != 0)
        {
            vPanel?.CountAllAsSaved();
            ShowSaveRefused(vStage);
            return;
        }

        vPanel?.a_dicSavePacket.Remove(vMSG.nIndex);
        vPanel?.SetSavedResource(vMSG.lExp, vMSG.lGold);

        // In a live raid, the room itself counts what each player earns, and its totals replace those of this client.
        if (vStage.Mode is LiveRaidMode)
            vStage.SetEarningsFromRoom(vMSG.lGold, vMSG.lExp);
    }

    /// <summary>Called when the room has saved a dropped item, or has refused to. A saved item gets its id.</summary>
    public virtual void OnCS_SAVE_STAGE_ITEM(KQ_Session? vHOST, CS_SAVESTAGEITEM_ACK vMSG)
    {
        if (vHOST == null || CurrentScreen is not KQ_PlayUI vStage)
            return;

        if (vMSG.nResult != 0)
        {
            ShowSaveRefused(vStage);
            return;
        }

        var vSavedItem = KQ_GamePanelCtrl.Drops.FirstOrDefault(vItem => vItem.a_iSavedIndex == vMSG.nIndex);
        if (vSavedItem == null)
            return;

        vStage.a_vGamePanel.OrNull()?.a_dicSavePacket.Remove(vMSG.nIndex);
        vSavedItem.a_lGUID = vMSG.lGUID;
    }

    /// <summary>Says that the connection has failed, and then leads the player out of the stage.</summary>
    private static void ShowSaveRefused(KQ_PlayUI vStage)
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
