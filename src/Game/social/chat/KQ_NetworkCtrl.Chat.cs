namespace Orvane.Game;

public partial class KQ_NetworkCtrl
{
    public virtual void OnCS_CHAT_ACK(KQ_Session? vHOST, CS_CHAT_ACK vMSG)
    {
        if (vHOST == null || vMSG.eShowType is SHOW_TYPE.BMInfo or SHOW_TYPE.QA)
            return;

        // A line that was dropped names the partner to whom it was whispered, who has said nothing.
        var bDropped = vMSG.eShowType == SHOW_TYPE.ChatBan;
        if (bDropped)
        {
            KQ_ChattingMGR.a_inst.ForgetEcho(vMSG.lUnitID);
            KQ_ChattingMGR.a_inst.GiveLineBack();
        }

        var strText = bDropped ? Localization.Get(vMSG.strChat) : ColourTags.Escape(vMSG.strChat);
        var vLine = KQ_ChatInfo.Now(vMSG.eType, vMSG.eShowType, strText, vMSG.strName, bDropped ? 0 : vMSG.lUnitID);
        if (vMSG.eShowType == SHOW_TYPE.Announce)
        {
            CurrentScreen?.FindChatNotice().OrNull()?.ReceiveCS_MSG(vMSG, false);
            vLine = new KQ_ChatInfo
            {
                a_eType = KQ_ChatInfo.World,
                a_eShowType = SHOW_TYPE.Announce,
                a_strMSG = strText,
            };
        }

        KQ_ChattingMGR.a_inst.AddChatLog(vLine);
    }

    public virtual void OnCS_SHOWOFF(KQ_Session? vHOST, CS_SHOWOFF vMSG)
    {
        if (KQ_ChatCtrl.DescribeShowoff(vMSG) is not { } strText)
            return;

        KQ_ChattingMGR.a_inst.AddChatLog(
            KQ_ChatInfo.Now(vMSG.eType, vMSG.eShowType, strText, vMSG.strName, vMSG.lUserID)
        );
        CurrentScreen?.HeedCallForHelp(vMSG.eShowType, (SHOW_KIND)vMSG.btShowKind);
    }

    public virtual void OnCS_WHISPER_ACK(KQ_Session? vHOST, CS_WHISPER_ACK vMSG)
    {
        if (vHOST != null)
            KQ_ChattingMGR.a_inst.ReceiveWhisper(vMSG);
    }

    public virtual void OnCS_FRIEND_ACK(KQ_Session? vHOST, CS_FRIEND_ACK vMSG)
    {
        if (vHOST == null)
            return;

        if (KQ_ShowoffData.Find(SHOW_TYPE.Friend, SHOW_KIND.FriendNotify, vMSG.btType) is { } vRow)
        {
            var strText = Localization.Format(vRow.a_strTextKey, ColourTags.Escape(vMSG.strName));
            var vLine = KQ_ChatInfo.Now(KQ_ChatInfo.World, SHOW_TYPE.Friend, strText);
            vLine.a_eShowKind = SHOW_KIND.FriendNotify;
            KQ_ChattingMGR.a_inst.AddChatLog(vLine);
            Sounds.Play("ui_notice");
        }

        var eNews = (KQ_FriendItemEventAction)vMSG.btType;
        if (eNews == KQ_FriendItemEventAction.Mail)
            KQ_MailMGR.a_inst.a_bNewMail = true;
        else if (eNews == KQ_FriendItemEventAction.MissionProgress)
            KQ_MissionMGR.a_inst.AskForFields();
        else
            Account.a_iFriendNews++;
        if (eNews is KQ_FriendItemEventAction.Req or KQ_FriendItemEventAction.Accept)
            CurrentScreen?.RightTopNotify(KQ_RightTopNotify.friend, true);
    }
}
