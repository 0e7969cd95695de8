namespace Orvane.Game;

// Handles messages, announcements, whispers, and news from friends.
public partial class KQ_NetworkCtrl
{
    /// <summary>
    /// Handles a line of text from the service: a message to the whole world, an announcement, or a notice that the
    /// service has dropped the player's own message.
    /// </summary>
    public virtual void OnCS_CHAT_ACK(KQ_Session? vHOST, CS_CHAT_ACK vMSG)
    {
        // Lines of these two types are not shown anywhere.
        bool bIsForChat = vMSG.eShowType is not (SHOW_TYPE.BMInfo or SHOW_TYPE.QA);
        if (vHOST == null || !bIsForChat)
            return;

        switch (vMSG.eShowType)
        {
            case SHOW_TYPE.ChatBan:
                OnMessageDropped(vMSG);
                break;
            case SHOW_TYPE.Announce:
                ShowAnnouncement(vMSG);
                break;
            default:
                var strText = ColourTags.Escape(vMSG.strChat);
                KQ_ChattingMGR.a_inst.AddChatLog(
                    KQ_ChatInfo.Now(vMSG.eType, vMSG.eShowType, strText, vMSG.strName, vMSG.lUnitID)
                );
                break;
        }
    }

    /// <summary>Tells the player why their message was dropped, and puts it back into the input field.</summary>
    private static void OnMessageDropped(CS_CHAT_ACK vMSG)
    {
        // If the message was a whisper, the unit ID is the account number of its receiver.
        KQ_ChattingMGR.a_inst.ForgetSentWhisper(vMSG.lUnitID);
        KQ_ChattingMGR.a_inst.RestoreLastMessage();
        var strReason = Localization.Get(vMSG.strChat);
        KQ_ChattingMGR.a_inst.AddChatLog(KQ_ChatInfo.Now(vMSG.eType, vMSG.eShowType, strReason, vMSG.strName));
    }

    /// <summary>Adds an announcement about another player to the chat.</summary>
    public virtual void OnCS_SHOWOFF(KQ_Session? vHOST, CS_SHOWOFF vMSG)
    {
        var strText = KQ_ChatCtrl.DescribeShowoff(vMSG);
        if (strText == null)
            return;

        KQ_ChattingMGR.a_inst.AddChatLog(
            KQ_ChatInfo.Now(vMSG.eType, vMSG.eShowType, strText, vMSG.strName, vMSG.lUserID)
        );
        CurrentScreen?.HighlightPlunderIfGuildNeedsHelp(vMSG.eShowType, (SHOW_KIND)vMSG.btShowKind);
    }

    public virtual void OnCS_WHISPER_ACK(KQ_Session? vHOST, CS_WHISPER_ACK vMSG)
    {
        if (vHOST != null)
            KQ_ChattingMGR.a_inst.ReceiveWhisper(vMSG);
    }

    /// <summary>Adds a line about news from another player, if the table of announcements has a text for it.</summary>
    private static void AddNewsToChat(CS_FRIEND_ACK vMSG)
    {
        var vRow = KQ_ShowoffData.Find(SHOW_TYPE.Friend, SHOW_KIND.FriendNotify, vMSG.btType);
        if (vRow == null)
            return;

        var strText = Localization.Format(vRow.a_strTextKey, ColourTags.Escape(vMSG.strName));
        var vLine = KQ_ChatInfo.Now(KQ_ChatInfo.World, SHOW_TYPE.Friend, strText);
        vLine.a_eShowKind = SHOW_KIND.FriendNotify;
        KQ_ChattingMGR.a_inst.AddChatLog(vLine);
        Sounds.Play("ui_notice");
    }

    private static void ShowAnnouncement(CS_CHAT_ACK vMSG)
    {
        CurrentScreen?.FindChatNotice().OrNull()?.ReceiveCS_MSG(vMSG, bResumed: false);

        // Unlike other lines, those for announcements have no time. The chat would not show it.
        KQ_ChattingMGR.a_inst.AddChatLog(
            new KQ_ChatInfo
            {
                a_eType = KQ_ChatInfo.World,
                a_eShowType = SHOW_TYPE.Announce,
                a_strMSG = ColourTags.Escape(vMSG.strChat),
            }
        );
    }

    /// <summary>
    /// Handles news from another player, such as a request for friendship, mail or mission progress.
    /// </summary>
    public virtual void OnCS_FRIEND_ACK(KQ_Session? vHOST, CS_FRIEND_ACK vMSG)
    {
        if (vHOST == null)
            return;

        AddNewsToChat(vMSG);

        var eNews = (KQ_FriendItemEventAction)vMSG.btType;
        switch (eNews)
        {
            case KQ_FriendItemEventAction.Mail:
                KQ_MailMGR.a_inst.a_bNewMail = true;
                break;
            case KQ_FriendItemEventAction.MissionProgress:
                // Missions about bosses in fields also progress after the player has left the field. Load their state.
                KQ_MissionMGR.a_inst.AskForFields();
                break;
            default:
                // Open windows with friends load their lists again when this number has changed.
                Account.a_iFriendNews++;
                break;
        }

        if (eNews is KQ_FriendItemEventAction.Req or KQ_FriendItemEventAction.Accept)
            CurrentScreen?.RightTopNotify(KQ_RightTopNotify.friend, bNotify: true);
    }
}
