namespace Orvane.Dev;

/// <summary>
/// The screen of the scene "dev_dialogs". Its buttons open all kinds of message boxes and waiting popups, and a label
/// shows how the last one was answered.
/// </summary>
public class DialogShowcase : KQ_UIBase
{
    // The id of an explanation with several steps, in the message table.
    private const int InventoryExplanation = 6;

    private const float SecondsToFillBar = 8;

    /// <summary>Shows how the last popup was answered.</summary>
    public Label? m_vOutcome;

    /// <summary>A bar that moves only while the game runs, to show whether a popup stops it.</summary>
    public ProgressBar? m_vPlay;

    /// <summary>Shown while a popup stops the game.</summary>
    public SceneObject? m_vPaused;

    // True while the scene pretends to be connected to a room.
    private bool m_bInSession;

    public override bool a_bUseNET => m_bInSession;

    /// <summary>Shows a message that the player can only confirm.</summary>
    public void ShowOneButton() =>
        MessageBox(
            KQ_MBType.OneButton,
            "Your storehouse is full.\nMake room and try again.",
            [m_strOkKEY],
            [
                [CreateReport("OK")],
                [CreateReport("Dismissed")],
            ]
        );

    public void ShowTwoButtons() => Start(AskToSell());

    public void ShowThreeButtons() =>
        MessageBox(
            KQ_MBType.ThreeButton,
            "Keep the changes to this gear set?",
            ["text_key_ui_yes", "text_key_ui_no", "text_key_ui_cancel"],
            [
                [CreateReport("Yes")],
                [CreateReport("No")],
                [CreateReport("Cancel")],
                [CreateReport("Dismissed")],
            ]
        );

    public void ShowNoButton() => Start(WaitForDuel());

    /// <summary>Shows a message that closes by itself.</summary>
    public void ShowTimed() =>
        MessageBox(
            KQ_MBType.OneButton,
            "The reward is in your mail.",
            [m_strOkKEY],
            [
                [CreateReport("Timed out")],
            ],
            true
        );

    /// <summary>Shows a long question with the box "Do not ask again".</summary>
    public void ShowWithTick()
    {
        const string message =
            "Reinforcing can fail. When it does, the item keeps its step but the stones and the gold are spent. "
            + "From +10 on, a failure may also lower the item by one step, unless it is protected.\nReinforce "
            + "Dawnbreaker +9?";
        var vBox = MessageBox(
            KQ_MBType.TwoButton,
            message,
            [m_strOkKEY, "text_key_ui_cancel"],
            [
                [CreateReport("OK")],
                [CreateReport("Cancel")],
            ]
        );
        vBox.OrNull()?.Get<KQ_MessageBoxCtrl>().OrNull()?.EnableDoNotSeeAgain((int)KQ_ReinforceCostType.normal);
    }

    /// <summary>Opens two messages at once. The second one covers the first.</summary>
    public void ShowStack()
    {
        ShowThreeButtons();
        ShowOneButton();
    }

    public void ShowSimple(bool bTimer) => SimpleMessageBox("Gear set 2 is now worn", [CreateReport("Closed")], bTimer);

    public void ShowEditBox() =>
        EditBox("Two to twelve letters", m_strOkKEY, CreateEventDelegate(this, nameof(ReportText)));

    public IEnumerator ShowExplanation()
    {
        // The game loads its tables at the login, which is missing if a developer has opened this scene directly.
        if (KQ_MessageData.a_dicMessageDATA.Count == 0)
            yield return KQ_GlobalChartMGR.a_inst.Load(null);

        var vSteps = CheckMsgCtrl();
        vSteps.OrNull()?.EntryEndingEvents([CreateReport("Explained")]);
        vSteps.OrNull()?.InitMessage(InventoryExplanation);
    }

    public IEnumerator ShowWait()
    {
        var vWait = BeginWaitUI();
        yield return Wait.Seconds(2);
        CloseUI(vWait);
    }

    public void ShowCountdown() =>
        AddPopup<KQ_ChannelWaitingCtrl>(KQ_Constant.m_strChannelWaitingPopupUI)
            .OrNull()
            ?.ResetData(
                "text_key_ui_format_channel_waitting",
                [CreateReport("Counted down")],
                KQ_ChannelWaitingCtrl.KQ_Button.Cancel,
                4
            );

    public void ShowNotices()
    {
        const string notices =
            @"Double gold this weekend!\The ember lands open on Friday: bring ice weapons, "
            + "a full bag of potions and three friends who do not mind the heat.";
        OnReceiveBMInfoMessage(new CS_ADVERTISEMENT_ACK { strAD = notices });
    }

    /// <summary>
    /// Pretends that the connection to a room was lost and that two attempts to connect again have failed.
    /// </summary>
    public void DropSession()
    {
        m_bInSession = true;
        OnSessionClose(new KQ_GameSession { a_iDelayConnect = 2 }, SOCK_ERROR.HOST_CLOSED);
    }

    /// <summary>Pretends to connect again when the player wants to. There is no real room.</summary>
    public override void InitGameSession() => Start(PretendToConnect());

    protected override void OnFrame()
    {
        base.OnFrame();
        m_vPaused.OrNull()?.SetActive(!a_bCanPlay);
        if (a_bCanPlay && m_vPlay.Exists())
            m_vPlay.Value = (m_vPlay.Value + KQ_TimeMGR.a_inst.a_fDelta / SecondsToFillBar) % 1;
    }

    private IEnumerator PretendToConnect()
    {
        BeginNetworkWaitUI();
        yield return Wait.Seconds(1.5f);
        CloseNetworkWaitUI();
        m_bInSession = false;
        Report("Connected again");
    }

    /// <summary>Asks a question and waits for the answer. The answer fails if the box closes without one.</summary>
    private IEnumerator AskToSell()
    {
        var vBox = MessageBox(
            KQ_MBType.TwoButton,
            "Sell 12 items?",
            ["text_key_ui_yes", "text_key_ui_no"],
            [
                [CreateReport("Yes")],
                [CreateReport("No")],
            ]
        );
        var vAnswer = vBox.OrNull()?.Get<KQ_MessageBoxCtrl>().OrNull()?.AwaitAnswer();
        yield return vAnswer;
        if (vAnswer is { Failed: true })
            Report("Unanswered");
    }

    /// <summary>Shows a message without buttons, which counts five seconds down and then closes.</summary>
    private IEnumerator WaitForDuel()
    {
        var vBox = MessageBox(KQ_MBType.NoneButton, "Waiting for Kestrel to accept the duel.", null)
            .OrNull()
            ?.Get<KQ_MessageBoxCtrl>();
        for (var iLeft = 5; iLeft > 0 && vBox.Exists(); iLeft--)
        {
            vBox.UpdateRTDuelTimeLabel(iLeft);
            yield return Wait.Seconds(1);
        }

        CloseUI(vBox.OrNull()?.Owner);
    }

    /// <summary>Creates a callback that shows a text as the answer.</summary>
    private Callback? CreateReport(string strOutcome) => CreateEventDelegate(this, nameof(Report), strOutcome);

    private void ReportText(Label vInput) => Report(vInput.Text);

    private void Report(string strOutcome) => m_vOutcome.OrNull()?.Text = strOutcome;
}
