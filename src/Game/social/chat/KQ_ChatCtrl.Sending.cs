namespace Orvane.Game;

// Sends messages, and chooses a channel. The player's own message appears in the chat when the service sends it back,
// like the messages of other players.
public partial class KQ_ChatCtrl
{
    /// <summary>Panel in which the player chooses a channel.</summary>
    [Needed]
    public SceneObject m_vChannelInputPopupScreen = null!;

    /// <summary>Wheels for the digits of the channel's number. [0] hundreds, [1] tens, [2] ones.</summary>
    [Needed]
    public WheelPicker[] m_vChannelSelectCenter = [];

    // True while the player pays for a message to the whole world.
    private bool m_bPaying;

    /// <summary>Who gets the text in the input field: a group, or a player if it is a whisper.</summary>
    public (GROUP_TYPE, long)? a_vReaders { get; private set; }

    /// <summary>Sends a message to a group. Returns false if the session for that group is not connected.</summary>
    /// <param name="btGuild">1 if the message is for the player's guild, otherwise 0.</param>
    /// <param name="eKind">Only for messages to the room.</param>
    public static bool SendChat(GROUP_TYPE eGroup, string strText, SHOW_TYPE eShowType, byte btGuild, SHOW_KIND eKind)
    {
        var vSession = SessionFor(eGroup, btGuild);
        if (vSession == null)
            return false;

        // Messages to the guild are sent like those to the whole world, but btGuild makes the service pass them on to
        // the guild only. All other messages go to everybody in the room.
        bool bIsForWorldOrGuild = eGroup == KQ_ChatInfo.World || btGuild != 0;
        if (bIsForWorldOrGuild)
        {
            vSession.SendCS_CHAT_REQ(KQ_ChatInfo.World, strText, eShowType, btGuild);
            return true;
        }

        SendToRoom(vSession, eGroup, strText, eShowType, eKind);
        return true;
    }

    private static void SendToRoom(
        KQ_Session vSession,
        GROUP_TYPE eGroup,
        string strText,
        SHOW_TYPE eShowType,
        SHOW_KIND eKind
    )
    {
        var vCharacter = (CurrentScreen as KQ_UIBaseMMO).OrNull()?.a_vMainChar.OrNull();
        vSession.SendCS_BROADCASTING(
            EveryoneInRoom,
            new CC_CHAT
            {
                m_eTYPE = eGroup,
                m_lUnitID = vCharacter?.a_lUnitID ?? 0,
                m_eShowType = eShowType,
                m_eShowKind = eKind,
                m_strNAME = Account.a_strNickName,
                m_strMSG = strText,
            }
        );
    }

    /// <summary>
    /// Runs when the player presses Enter in the input field. Does the same as the send button that is shown.
    /// </summary>
    public void OnSubmit()
    {
        if (a_bWhisperMode)
            OnSendWhisper();
        else if (InputGroup == KQ_ChatInfo.World)
            SelectSendServerMessage();
        else
            SelectSendNormalMessage();
    }

    /// <summary>Sends the written text to the selected group.</summary>
    public void SelectSendNormalMessage()
    {
        var strText = KQ_ChatInfo.Clean(m_vChatInput.Text);
        if (strText == "")
            return;

        var bIsSent = SendChat(InputGroup, strText, SHOW_TYPE.None, btGuild: 0, SHOW_KIND.Count);
        if (bIsSent)
            OnTextSent(strText);
        else
            ShowNotice(CanWriteTo(InputGroup) ? "text_key_chat_offline" : "text_key_chat_no_guild");
    }

    /// <summary>Pays for the written text and sends it to the whole world.</summary>
    public void SelectSendServerMessage()
    {
        var strText = KQ_ChatInfo.Clean(m_vChatInput.Text);
        if (Account.a_lOdin < m_iServerMessageCost)
            ShowNotice("text_key_error_odin_shortage");
        else if (strText == "")
            ShowNotice("text_key_ui_input_message");
        else if (SessionFor(KQ_ChatInfo.World, btGuild: 0) == null)
            ShowNotice("text_key_chat_offline");
        else if (!m_bPaying)
            Manager.Start(BuyWorldMessage(strText));
    }

    /// <summary>Opens the panel in which the player chooses a channel.</summary>
    public void ResetSelectChannel()
    {
        m_vChannelInputPopupScreen.SetActive(true);
        DoInitChannelNumber();
        m_vChannelSelectCenter[^1].Focus();
    }

    /// <summary>Turns the wheels to the number of the current channel, beginning with the last digit.</summary>
    public void DoInitChannelNumber()
    {
        var iNumber = HostOf(GROUP_TYPE.CHAT_CHANNEL)?.a_iGroupID ?? 0;
        for (var i = m_vChannelSelectCenter.Length - 1; i >= 0; i--)
        {
            var vWheel = m_vChannelSelectCenter[i];
            var iDigit = iNumber % 10;
            var vDigits = vWheel.Owner.FindAll<KQ_ChattingChannelSelectorCtrl>(alsoInactive: true);
            vWheel.CentreOn(vDigits.Select(vDigit => vDigit.IsNumber(iDigit)).OfType<SceneObject>().First());
            iNumber /= 10;
        }
    }

    public void CloseSelectChannel()
    {
        m_vChannelInputPopupScreen.SetActive(false);
        m_vChatInput.Focus();
    }

    /// <summary>Changes to the channel whose number is on the wheels.</summary>
    public void SelectChannelInputButton()
    {
        CloseSelectChannel();
        var iChannel = 0;
        foreach (var vWheel in m_vChannelSelectCenter)
        {
            var vDigit = vWheel.Centred.OrNull()?.Get<KQ_ChattingChannelSelectorCtrl>().OrNull();
            iChannel = iChannel * 10 + (vDigit?.a_btSelectNumber ?? 0);
        }

        var vSession = CheckSession(GROUP_TYPE.CHAT_CHANNEL);
        if (vSession == null)
            ShowNotice("text_key_chat_offline");
        else if (iChannel == vSession.a_iGroupID)
            ShowNotice("text_key_ui_already_current_channel");
        else if (iChannel == 0)
            ShowNotice("text_key_ui_channel_range_msg");
        else
            vSession.SendCS_CHANGEGROUP_REQ(iChannel, nMapID: 0, lTargetID: 0);
    }

    /// <summary>Removes the messages of the channel that the player has left.</summary>
    public virtual void ChangeChannelDeleteItem() => Manager.ClearLinesOf(GROUP_TYPE.CHAT_CHANNEL);

    /// <summary>Adds a notice that the player is in another channel now.</summary>
    public virtual void ChangeChannelNotice(int iChannel)
    {
        AddNotice(GROUP_TYPE.CHAT_CHANNEL, Localization.Format("text_key_chat_notice_channel", iChannel));
        if (!a_bWhisperMode)
            UpdateChattingList();
    }

    /// <summary>Returns the session that sends messages to a group, or null if it is not connected.</summary>
    /// <param name="btGuild">1 if the message is for the player's guild, otherwise 0.</param>
    private static KQ_Session? SessionFor(GROUP_TYPE eGroup, byte btGuild)
    {
        var bIsSentByService = eGroup == KQ_ChatInfo.World || btGuild != 0;
        var vSession = HostOf(bIsSentByService ? GROUP_TYPE.CHAT_CHANNEL : eGroup);
        return vSession is { a_bReady: true } ? vSession : null;
    }

    private static void ShowNotice(string strKEY) => CurrentScreen.OrNull()?.ShowBriefMessage(Localization.Get(strKEY));

    /// <summary>Clears the input field. The text is kept until the service has sent the message back.</summary>
    private void OnTextSent(string strText)
    {
        if (a_vReaders is { } vReaders)
            Manager.KeepUntilReceived(vReaders, strText);

        Select_Cancel();
    }

    /// <summary>
    /// Updates who gets the text in the input field, after the player has changed the group or conversation. Each keeps
    /// its own unsent text. Otherwise, a whisper that the player has begun could go to everybody.
    /// </summary>
    private void ShowUnsentText()
    {
        var vReaders = a_vSelcetWhisperRoom is { } vRoom ? (KQ_ChatInfo.Whisper, vRoom.a_lTargetNo) : (InputGroup, 0);
        if (vReaders == a_vReaders)
            return;

        KeepUnsentText();
        var bHasText = Manager.a_dicBegun.Remove(vReaders, out var strText);
        m_vChatInput.Text = bHasText ? strText! : "";
        a_vReaders = vReaders;
    }

    /// <summary>Keeps the text in the input field for when the player writes to the same readers again.</summary>
    private void KeepUnsentText()
    {
        // A text that the player is paying for is sent as soon as that is done.
        if (a_vReaders is { } vReaders && !m_bPaying)
            Manager.a_dicBegun[vReaders] = m_vChatInput.Text;
    }

    /// <summary>
    /// Pays for a message to the whole world and then sends it. This runs on the manager, because the player may close
    /// the chat window meanwhile.
    /// </summary>
    private IEnumerator BuyWorldMessage(string strText)
    {
        var vPayment = new Payment();
        m_bPaying = true;
        yield return Account.DoAPI_USE_ODIN(m_iServerMessageCost, new Callback(vPayment, nameof(Payment.Confirm)));
        m_bPaying = false;

        if (vPayment.IsMade)
            yield return SendServerMessage(strText);
        else if (!this.Exists())
            Manager.a_dicBegun[(KQ_ChatInfo.World, 0)] = strText;
    }

    /// <summary>
    /// Sends a message that the player has paid for. If the session is disconnected, this tries again until it is
    /// connected.
    /// </summary>
    private IEnumerator SendServerMessage(string strText)
    {
        Sounds.Play("ui_coin");
        if (this.Exists() && KQ_ChatInfo.Clean(m_vChatInput.Text) == strText)
            Select_Cancel();

        while (!SendChat(KQ_ChatInfo.World, strText, SHOW_TYPE.None, btGuild: 0, SHOW_KIND.Count))
            yield return null;
    }

    /// <summary>Remembers whether the service has accepted a payment.</summary>
    private sealed class Payment
    {
        public bool IsMade { get; private set; }

        public void Confirm() => IsMade = true;
    }
}
