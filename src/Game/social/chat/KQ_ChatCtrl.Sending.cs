namespace Orvane.Game;

// Nothing is drawn when sending: the echo draws it.
public partial class KQ_ChatCtrl
{
    [Needed]
    public SceneObject m_vChannelInputPopupScreen = null!;

    /// <summary>The hundreds first.</summary>
    [Needed]
    public WheelPicker[] m_vChannelSelectCenter = [];

    private bool m_bPaying;

    /// <summary>For whom the line in the field is.</summary>
    public (GROUP_TYPE, long)? a_vReaders { get; private set; }

    /// <summary>False when the session for it is down.</summary>
    /// <param name="btGuild">Not 0 for a line that the service hands to the player's guild.</param>
    public static bool SendChat(GROUP_TYPE eGroup, string strText, SHOW_TYPE eShowType, byte btGuild, SHOW_KIND eKind)
    {
        if (SessionFor(eGroup, btGuild) is not { } vSession)
            return false;

        if (eGroup == KQ_ChatInfo.World || btGuild != 0)
        {
            vSession.SendCS_CHAT_REQ(KQ_ChatInfo.World, strText, eShowType, btGuild);
        }
        else
        {
            Manager.CountSpoken();
            vSession.SendCS_BROADCASTING(
                EveryoneInRoom,
                new CC_CHAT
                {
                    m_eTYPE = eGroup,
                    m_lUnitID = (CurrentScreen as KQ_UIBaseMMO).OrNull()?.a_vMainChar.OrNull()?.a_lUnitID ?? 0,
                    m_eShowType = eShowType,
                    m_eShowKind = eKind,
                    m_strNAME = Account.a_strNickName,
                    m_strMSG = strText,
                }
            );
        }

        return true;
    }

    /// <summary>Enter presses whichever send button is shown.</summary>
    public void OnSubmit()
    {
        if (a_bWhisperMode)
            OnSendWhisper();
        else if (InputGroup == KQ_ChatInfo.World)
            SelectSendServerMessage();
        else
            SelectSendNormalMessage();
    }

    public void SelectSendNormalMessage()
    {
        if (KQ_ChatInfo.Clean(m_vChatInput.Text) is not { Length: > 0 } strText || !Manager.MaySpeak())
            return;
        if (SendChat(InputGroup, strText, SHOW_TYPE.None, 0, SHOW_KIND.Count))
            LetGo(strText);
        else
            Tell(CanWriteTo(InputGroup) ? "text_key_chat_offline" : "text_key_chat_no_guild");
    }

    public void SelectSendServerMessage()
    {
        var strText = KQ_ChatInfo.Clean(m_vChatInput.Text);
        if (Account.a_lOdin < m_iServerMessageCost)
            Tell("text_key_error_odin_shortage");
        else if (strText == "")
            Tell("text_key_ui_input_message");
        else if (SessionFor(KQ_ChatInfo.World, 0) == null)
            Tell("text_key_chat_offline");
        else if (!m_bPaying)
            Manager.Start(BuyWorldMessage(strText));
    }

    public void ResetSelectChannel()
    {
        m_vChannelInputPopupScreen.SetActive(true);
        DoInitChannelNumber();
        m_vChannelSelectCenter[^1].Focus();
    }

    public void DoInitChannelNumber()
    {
        var iNumber = HostOf(GROUP_TYPE.CHAT_CHANNEL)?.a_iGroupID ?? 0;
        for (var i = m_vChannelSelectCenter.Length - 1; i >= 0; i--, iNumber /= 10)
        {
            var vDigits = m_vChannelSelectCenter[i].Owner.FindAll<KQ_ChattingChannelSelectorCtrl>(alsoInactive: true);
            m_vChannelSelectCenter[i]
                .CentreOn(vDigits.Select(vDigit => vDigit.IsNumber(iNumber % 10)).OfType<SceneObject>().First());
        }
    }

    public void CloseSelectChannel()
    {
        m_vChannelInputPopupScreen.SetActive(false);
        m_vChatInput.Focus();
    }

    public void SelectChannelInputButton()
    {
        CloseSelectChannel();
        var iNumber = m_vChannelSelectCenter.Aggregate(0, (iSoFar, vWheel) =>
            iSoFar * 10
            + (vWheel.Centred.OrNull()?.Get<KQ_ChattingChannelSelectorCtrl>().OrNull()?.a_btSelectNumber ?? 0)
        );
        if (CheckSession(GROUP_TYPE.CHAT_CHANNEL) is not { } vSession)
            Tell("text_key_chat_offline");
        else if (iNumber == vSession.a_iGroupID)
            Tell("text_key_ui_already_current_channel");
        else if (iNumber == 0)
            Tell("text_key_ui_channel_range_msg");
        else
            vSession.SendCS_CHANGEGROUP_REQ(iNumber, 0, 0);
    }

    /// <summary>Drops the lines of the channel that was left.</summary>
    public virtual void ChangeChannelDeleteItem() => Manager.ClearLinesOf(GROUP_TYPE.CHAT_CHANNEL);

    public virtual void ChangeChannelNotice(int iChannel)
    {
        AddInfo(GROUP_TYPE.CHAT_CHANNEL, Localization.Format("text_key_chat_notice_channel", iChannel));
        if (!a_bWhisperMode)
            UpdateChattingList();
    }

    private static KQ_Session? SessionFor(GROUP_TYPE eGroup, byte btGuild) =>
        HostOf(eGroup == KQ_ChatInfo.World || btGuild != 0 ? GROUP_TYPE.CHAT_CHANNEL : eGroup)
            is { a_bReady: true } vReady
            ? vReady
            : null;

    private static void Tell(string strKEY) => CurrentScreen.OrNull()?.ShowBriefMessage(Localization.Get(strKEY));

    private void LetGo(string strText)
    {
        if (a_vReaders is { } vReaders)
            Manager.AwaitHearing(vReaders, strText);
        Select_Cancel();
    }

    /// <summary>A line stays with those for whom it was begun, so that no look around hands a whisper to all.</summary>
    private void ResetReaders()
    {
        var vReaders = a_vSelcetWhisperRoom is { } vRoom ? (KQ_ChatInfo.Whisper, vRoom.a_lTargetNo) : (InputGroup, 0);
        if (vReaders == a_vReaders)
            return;

        KeepBegun();
        m_vChatInput.Text = Manager.a_dicBegun.Remove(vReaders, out var strBegun) ? strBegun : "";
        a_vReaders = vReaders;
    }

    private void KeepBegun()
    {
        // What is being paid for will be sent from here.
        if (a_vReaders is { } vReaders && !m_bPaying)
            Manager.a_dicBegun[vReaders] = m_vChatInput.Text;
    }

    // Runs on the manager, since the window may close meanwhile.
    private IEnumerator BuyWorldMessage(string strText)
    {
        var vPaid = new Payment();
        m_bPaying = true;
        yield return Account.DoAPI_USE_ODIN(m_iServerMessageCost, new Callback(vPaid, nameof(Payment.Confirm)));
        m_bPaying = false;
        if (vPaid.IsMade)
            yield return SendServerMessage(strText);
        else if (!this.Exists())
            Manager.a_dicBegun[(KQ_ChatInfo.World, 0)] = strText;
    }

    // What has been paid for goes out even if the window has closed, or once a lost session is back.
    private IEnumerator SendServerMessage(string strText)
    {
        Sounds.Play("ui_coin");
        if (this.Exists() && KQ_ChatInfo.Clean(m_vChatInput.Text) == strText)
            Select_Cancel();
        while (!SendChat(KQ_ChatInfo.World, strText, SHOW_TYPE.None, 0, SHOW_KIND.Count))
            yield return null;
    }

    private sealed class Payment
    {
        public bool IsMade { get; private set; }

        public void Confirm() => IsMade = true;
    }
}
