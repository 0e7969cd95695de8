namespace Orvane.Game;

// Handles messages about what bosses in fields have dropped for the player.
public partial class KQ_NetworkCtrl
{
    // Result code if the field has closed before the player has collected the drops. They are sent by mail then.
    private const int TooLate = 1;

    public virtual void OnCS_CONQUESTREWARD_ACK(KQ_Session? vHOST, CS_CONQUESTREWARD_ACK vMSG) =>
        CurrentScreen?.a_vContentsRewardPopupCtrl.OrNull()?.AddReward(vMSG);

    /// <summary>
    /// Handles the reply after the player has tried to collect the drops. The server also sends this message by itself
    /// when a field closes, to say that it has sent the drops by mail.
    /// </summary>
    public virtual void OnCS_TAKEITEM_ACK(KQ_Session? vHOST, CS_TAKEITEM_ACK vMSG)
    {
        var bHasFailed = vMSG.btResult != 0;
        var bIsNoticeOfMail = vMSG.bUseMail;
        if (bHasFailed)
            ShowWhyNotCollected(vMSG.btResult);
        else if (bIsNoticeOfMail)
            OnSentByMail();
        else
            OnCollected(vMSG);
    }

    private static void ShowWhyNotCollected(byte btError)
    {
        var strError =
            btError == TooLate
                ? Localization.Get("text_key_reward_mail")
                : Localization.Format("text_key_ui_onestore_iap_command_error_format", btError);
        CurrentScreen?.ShowMessage(strError);
    }

    private static void OnSentByMail()
    {
        KQ_MailMGR.a_inst.a_bNewMail = true;
        CurrentScreen?.a_vContentsRewardPopupCtrl.OrNull()?.LoadDrops();
        KQ_ChatCtrl.SystemNotice(Localization.Get("text_key_reward_mail"));
    }

    private static void OnCollected(CS_TAKEITEM_ACK vMSG)
    {
        Account.Start(Account.DoAPI_LOAD_RESOURCE(vDelegate: null));
        CurrentScreen?.ShowMessage(Localization.Get("text_key_ui_accept_reward_apply"));
        Sounds.Play("chest_open");
        CountDrops(vMSG);
    }

    /// <summary>
    /// Counts the collected drops for missions. If the player has earned them as a mercenary, they are also counted for
    /// the list of what mercenaries have earned.
    /// </summary>
    private static void CountDrops(CS_TAKEITEM_ACK vMSG)
    {
        var vRes = KQ_ResMGR.a_inst;
        var bEarnedAsMercenary = vRes.a_bSubjugateMercenaryReward;
        foreach (var (iType, iCount) in vMSG.lstType.Zip(vMSG.lstCount))
        {
            var eType = (KQ_ResourceType)iType;
            if (bEarnedAsMercenary)
                vRes.AddMercenaryReward(eType, iCount);

            Account.CheckResourceMission(eType, iCount);
        }

        // The next trial sets this again, if the player is a mercenary there.
        vRes.a_bSubjugateMercenaryReward = false;
    }
}
