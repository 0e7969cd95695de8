namespace Orvane.Dev;

/// <summary>The developers' scene "dev_dialogs": opens every kind of box, and tells what came of it.</summary>
public class DialogShowcase : KQ_UIBase
{
    private const int InventoryExplanation = 6;

    /// <summary>Says what happened last.</summary>
    public Label? m_vOutcome;

    /// <summary>Fills only while play is possible.</summary>
    public ProgressBar? m_vPlay;

    /// <summary>Shown while a popup holds play.</summary>
    public SceneObject? m_vPaused;

    private bool m_bInSession;

    public override bool a_bUseNET => m_bInSession;

    public void ShowOneButton() =>
        MessageBox(
            KQ_MBType.OneButton,
            "Your storehouse is full.\nMake room and try again.",
            [m_strOkKEY],
            [
                [Says("OK")],
                [Says("Dismissed")],
            ]
        );

    public void ShowTwoButtons() => Start(AskToSell());

    public void ShowThreeButtons() =>
        MessageBox(
            KQ_MBType.ThreeButton,
            "Keep the changes to this gear set?",
            ["text_key_ui_yes", "text_key_ui_no", "text_key_ui_cancel"],
            [
                [Says("Yes")],
                [Says("No")],
                [Says("Cancel")],
                [Says("Dismissed")],
            ]
        );

    public void ShowNoButton() => Start(WaitForDuel());

    public void ShowTimed() =>
        MessageBox(
            KQ_MBType.OneButton,
            "The reward is in your mail.",
            [m_strOkKEY],
            [
                [Says("Timed out")],
            ],
            true
        );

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
                [Says("OK")],
                [Says("Cancel")],
            ]
        );
        vBox.OrNull()?.Get<KQ_MessageBoxCtrl>().OrNull()?.EnableDoNotSeeAgain((int)KQ_ReinforceCostType.normal);
    }

    public void ShowStack()
    {
        ShowThreeButtons();
        ShowOneButton();
    }

    public void ShowSimple(bool bTimer) => SimpleMessageBox("Gear set 2 is now worn", [Says("Closed")], bTimer);

    public void ShowEditBox() =>
        EditBox("Two to twelve letters", m_strOkKEY, CreateEventDelegate(this, nameof(ReportText)), Says("Cancel"));

    public IEnumerator ShowExplanation()
    {
        // Opened from the command line, the scene has had no login to load the tables.
        if (KQ_MessageData.a_dicMessageDATA.Count == 0)
            yield return KQ_GlobalChartMGR.a_inst.Load(null);

        var vSteps = CheckMsgCtrl();
        vSteps.OrNull()?.EntryEndingEvents([Says("Explained")]);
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
                [Says("Counted down")],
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

    /// <summary>As if the game room had closed and both delayed attempts had failed.</summary>
    public void DropSession()
    {
        m_bInSession = true;
        OnSessionClose(new KQ_GameSession { a_iDelayConnect = 2 }, SOCK_ERROR.HOST_CLOSED);
    }

    /// <summary>There is no room behind this scene, so the login is played too.</summary>
    public override void InitGameSession() => Start(PlayLogin());

    protected override void OnFrame()
    {
        base.OnFrame();
        m_vPaused.OrNull()?.SetActive(!a_bCanPlay);
        if (a_bCanPlay && m_vPlay.Exists())
            m_vPlay.Value = (m_vPlay.Value + KQ_TimeMGR.a_inst.a_fDelta / 8) % 1;
    }

    private IEnumerator PlayLogin()
    {
        BeginNetworkWaitUI();
        yield return Wait.Seconds(1.5f);
        CloseNetworkWaitUI();
        m_bInSession = false;
        Report("Connected again");
    }

    private IEnumerator AskToSell()
    {
        var vBox = MessageBox(
            KQ_MBType.TwoButton,
            "Sell 12 items?",
            ["text_key_ui_yes", "text_key_ui_no"],
            [
                [Says("Yes")],
                [Says("No")],
            ]
        );
        var vAnswer = vBox.OrNull()?.Get<KQ_MessageBoxCtrl>().OrNull()?.AwaitAnswer();
        yield return vAnswer;
        if (vAnswer is { Failed: true })
            Report("Unanswered");
    }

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

    private Callback? Says(string strOutcome) => CreateEventDelegate(this, nameof(Report), strOutcome);

    private void ReportText(Label vInput) => Report(vInput.Text);

    private void Report(string strOutcome) => m_vOutcome.OrNull()?.Text = strOutcome;
}
