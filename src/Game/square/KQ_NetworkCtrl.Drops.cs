namespace Orvane.Game;

// What the bosses of the fields have dropped for the player, and what he has collected of it.
public partial class KQ_NetworkCtrl
{
    // The opening has ended before the player has answered.
    private const int DropsGone = 1;

    public virtual void OnCS_CONQUESTREWARD_ACK(KQ_Session? vHOST, CS_CONQUESTREWARD_ACK vMSG) =>
        CurrentScreen?.a_vContentsRewardPopupCtrl.OrNull()?.AddReward(vMSG);

    public virtual void OnCS_TAKEITEM_ACK(KQ_Session? vHOST, CS_TAKEITEM_ACK vMSG)
    {
        var (vScreen, vAccount, vRes) = (CurrentScreen, Account, KQ_ResMGR.a_inst);
        if (vMSG.btResult != 0)
        {
            vScreen?.ShowMessage(
                vMSG.btResult == DropsGone
                    ? Localization.Get("text_key_reward_mail")
                    : Localization.Format("text_key_ui_onestore_iap_command_error_format", vMSG.btResult)
            );
            return;
        }

        if (vMSG.bUseMail)
        {
            KQ_MailMGR.a_inst.a_bNewMail = true;
            vScreen?.a_vContentsRewardPopupCtrl.OrNull()?.AskForRewards();
            KQ_ChatCtrl.SystemNotice(Localization.Get("text_key_reward_mail"));
            return;
        }

        vAccount.Start(vAccount.DoAPI_LOAD_RESOURCE(null));
        vScreen?.ShowMessage(Localization.Get("text_key_ui_accept_reward_apply"));
        Sounds.Play("chest_open");
        foreach (var (iType, iCount) in vMSG.lstType.Zip(vMSG.lstCount))
        {
            if (vRes.a_bSubjugateMercenaryReward)
                vRes.AddMercenaryReward((KQ_ResourceType)iType, iCount);
            vAccount.CheckResourceMission((KQ_ResourceType)iType, iCount);
        }

        vRes.a_bSubjugateMercenaryReward = false;
    }
}
