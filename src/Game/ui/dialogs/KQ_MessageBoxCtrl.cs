namespace Orvane.Game;

/// <summary>
/// A message with up to three buttons. Each button has a list of callbacks. Another list, the dismiss list, runs if the
/// box closes in any other way.
/// </summary>
public partial class KQ_MessageBoxCtrl : KQ_PauseCtrl
{
    private const float ThreeButtonWidth = 560;
    private const float FootnoteHeight = 48;
    private const float RisePerResource = 50;

    /// <summary>[0] to [2] the buttons, [3] an invisible button with the dismiss list.</summary>
    public Button?[]? m_vThreeButtonTriggers;

    /// <summary>[0] and [1] the buttons, [2] an invisible button with the dismiss list.</summary>
    public Button?[]? m_vTwoButtonTriggers;

    /// <summary>[0] the button, [1] an invisible button with the dismiss list.</summary>
    public Button?[]? m_vOneButtonTriggers;

    /// <summary>The captions of the three buttons.</summary>
    public LocalizedLabel?[]? m_vThreeButtonKEYs;

    /// <summary>The captions of the two buttons.</summary>
    public LocalizedLabel?[]? m_vTwoButtonKEYs;

    /// <summary>The caption of the only button.</summary>
    public LocalizedLabel?[]? m_vOneButtonKEYs;

    /// <summary>The parents of the buttons, by <see cref="KQ_MBType"/>. All are hidden at first.</summary>
    public SceneObject?[]? m_vButtonGroup;

    /// <summary>The message. The window grows if the message has many lines.</summary>
    public Label? m_vMessageLabel;

    /// <summary>Pictures of people who speak to the player. One of them is shown.</summary>
    public SceneObject?[]? m_vNpcKinds;

    /// <summary>
    /// Options for not being asked again: one for each <see cref="KQ_ReinforceCostType"/>, and the last one for the
    /// arena.
    /// </summary>
    public SceneObject?[]? m_vDoNotSeeAgain;

    /// <summary>The window.</summary>
    public SceneObject? m_vBoardSprite;

    /// <summary>The only button.</summary>
    public SceneObject? m_vOneButtonChild;

    /// <summary>Shown instead of the only button if the box closes by itself.</summary>
    public SceneObject? m_vCountdown;

    /// <summary>The window and the veil behind it. Hidden by <see cref="MoveToTop"/>.</summary>
    public SceneObject?[]? m_vBoxParts;

    /// <summary>A small plate at the top of the screen. Shown by <see cref="MoveToTop"/>.</summary>
    public SceneObject? m_vTopMessage;

    /// <summary>The message on <see cref="m_vTopMessage"/>.</summary>
    public Label? m_vTopText;

    /// <summary>Shows the seconds that are left to answer a duel request.</summary>
    public Label? m_vRTDuelTimeLabel;

    /// <summary>The keys that answer the question. Shown in stages, where other keys control the hero.</summary>
    public SceneObject?[]? m_vKeyHints;

    private KQ_MBType m_eType = KQ_MBType.Count;

    // True once the player has answered. The dismiss list does not run then.
    private bool m_bDestroyFlag;

    private bool m_bHasFootnote;
    private int? m_iDuelTime;

    /// <summary>
    /// True if the message is shown at the top of the screen, where it does not interrupt the player.
    /// </summary>
    public bool IsAtTop => m_vTopMessage.OrNull()?.Active == true;

    private Widget? Board => m_vBoardSprite.OrNull()?.Get<Widget>();

    /// <summary>The buttons that this kind of box uses, with their captions and their number.</summary>
    private (Button?[]? Triggers, LocalizedLabel?[]? Captions, int Count) Buttons =>
        m_eType switch
        {
            KQ_MBType.OneButton => (m_vOneButtonTriggers, m_vOneButtonKEYs, 1),
            KQ_MBType.TwoButton => (m_vTwoButtonTriggers, m_vTwoButtonKEYs, 2),
            KQ_MBType.ThreeButton => (m_vThreeButtonTriggers, m_vThreeButtonKEYs, 3),
            _ => default,
        };

    /// <summary>
    /// Makes the box stay open until the player presses one of its buttons. Use it if the player can do nothing else,
    /// for example after a failed login.
    /// </summary>
    public static void RequireAnswer(SceneObject? vBox) => vBox.OrNull()?.Get<KeyBinding>().OrNull()?.Pressed.Clear();

    /// <summary>
    /// Makes the first button red, so that Enter no longer clicks it. Use it for things that cannot be undone.
    /// </summary>
    public static void MarkFirstButtonAsDangerous(SceneObject? vBox)
    {
        var vButtons = vBox.OrNull()?.Get<KQ_MessageBoxCtrl>().OrNull()?.Buttons.Triggers;
        vButtons.At(0).OrNull()?.Restyle("danger");
    }

    /// <summary>
    /// Makes the keyboard focus start on the second button. Use it if the player probably doesn't want the first one,
    /// such as buying a costume that they have already.
    /// </summary>
    public static void StartOnSecondButton(SceneObject? vBox)
    {
        var vButtons = vBox.OrNull()?.Get<KQ_MessageBoxCtrl>().OrNull()?.Buttons.Triggers;
        if (vButtons.At(1).OrNull() is { } vSecondButton)
            vBox!.Add<FocusStart>().Controls.Add(vSecondButton.Owner);
    }

    /// <summary>
    /// Returns a coroutine that ends when the player has pressed a button and its callbacks have run. If the box closes
    /// without an answer, the coroutine fails.
    /// </summary>
    public Coroutine AwaitAnswer()
    {
        return Start(WaitUntilAnswered());

        IEnumerator WaitUntilAnswered()
        {
            while (!m_bDestroyFlag)
                yield return null;
        }
    }

    /// <summary>Fills the box.</summary>
    /// <param name="vKEYs">The text key of each button's caption.</param>
    /// <param name="vDelegates">
    /// For each button, a list of the callbacks that it runs. <see cref="KQ_UIBase.MessageBox"/> says more.
    /// </param>
    public void ResetMessageBox(KQ_MBType eType, string? strMSG, string?[]? vKEYs, Callback?[]?[]? vDelegates)
    {
        m_eType = eType;
        m_vMessageLabel.OrNull()?.Text = strMSG ?? "";
        GetButtonGROUP(eType).OrNull()?.SetActive(true);
        ResetButtonTriggers(Buttons.Triggers, vDelegates);
        ResetButtonKEYs(Buttons.Captions, vKEYs);

        // In a stage, most keys control the hero, so the box shows which keys answer.
        foreach (var vKeyHint in m_vKeyHints ?? [])
            vKeyHint.OrNull()?.SetActive(CurrentScreen is KQ_PlayUI);

        FitBoard();
    }

    /// <summary>Adds the callbacks to the buttons. They run after those that the template sets.</summary>
    public void ResetButtonTriggers(Button?[]? vButtonTriggers, Callback?[]?[]? vDelegates)
    {
        for (var i = 0; i < vDelegates?.Length; i++)
            vButtonTriggers.At(i).OrNull()?.Clicked.AddRange(vDelegates[i]?.OfType<Callback>() ?? []);
    }

    public void ResetButtonKEYs(LocalizedLabel?[]? vButtonKEYs, string?[]? vKEYs)
    {
        for (var i = 0; i < vKEYs?.Length; i++)
            ResetLocalizeKEY(vButtonKEYs.At(i), vKEYs[i]);
    }

    public virtual SceneObject? GetButtonGROUP(KQ_MBType eType) => m_vButtonGroup.At((int)eType);

    /// <summary>Shows the picture of another person beside the message.</summary>
    public void SetNPC(int iIndex)
    {
        if (iIndex >= 0 && iIndex < m_vNpcKinds?.Length)
            m_vNpcKinds.ShowOnly(iIndex);
    }

    /// <summary>Moves the window up, so that the resources from the last mail have room below it.</summary>
    public void OutLineMessage()
    {
        var iResources = KQ_MailMGR.a_inst.a_dicResultResources.Count;
        m_vBoardSprite.OrNull()?.LocalPosition += Vector3.UnitY * RisePerResource * iResources;
    }

    /// <summary>Shows or hides the button of a box that has only one.</summary>
    /// <param name="bActive">True to show the only button, false to show that the box closes by itself.</param>
    public void ActiveOneButton(bool bActive)
    {
        m_vOneButtonChild.OrNull()?.SetActive(bActive);
        m_vCountdown.OrNull()?.SetActive(!bActive);
    }

    /// <summary>Sets how long a box is open that closes by itself.</summary>
    public void CloseAfter(float fSeconds)
    {
        var vTimer = Owner.Get<KQ_TimerCtrl>()!;
        vTimer.a_vTimer.a_fTime = fSeconds;
        vTimer.ResetTimer();
        m_vCountdown.OrNull()?.Find<ScaleTween>()?.Duration = fSeconds;
    }

    /// <summary>
    /// Shows the message at the top of the screen instead of in a window. The player can go on with other things, and
    /// the message closes by itself.
    /// </summary>
    public void MoveToTop()
    {
        ResetDestroyFlag();
        CurrentScreen?.UnregUI(Owner);
        Owner.Get<TouchArea>().OrNull()?.Enabled = false;
        foreach (var vPart in m_vBoxParts ?? [])
            vPart.OrNull()?.SetActive(false);

        m_vTopText.OrNull()?.Text = m_vMessageLabel.OrNull()?.Text ?? "";
        m_vTopMessage.OrNull()?.SetActive(true);
    }

    /// <summary>Shows the seconds that are left to answer a duel request.</summary>
    public void UpdateRTDuelTimeLabel(int iTime)
    {
        ShowFootnote(m_vRTDuelTimeLabel.OrNull()?.Owner);
        if (iTime != m_iDuelTime)
        {
            m_iDuelTime = iTime;
            ResetFormatKEY(m_vRTDuelTimeLabel, "text_key_seconds", iTime);
        }
    }

    /// <summary>Shows an option for not being asked again.</summary>
    /// <param name="iIndex">See <see cref="m_vDoNotSeeAgain"/>.</param>
    public void EnableDoNotSeeAgain(int iIndex) => ShowFootnote(m_vDoNotSeeAgain.At(iIndex));

    /// <summary>Switches the tick of the arena's option, and saves it.</summary>
    public void SetArenaDoNotSeeAgain(SceneObject? vCheck)
    {
        if (vCheck.Exists())
        {
            vCheck.SetActive(!vCheck.Active);
            KQ_ResMGR.a_inst.a_bArenaDoNotSeeAgain = vCheck.Active;
            KQ_ResMGR.a_inst.SaveLocalConfig(KQ_ResMGR.a_iBundleVersion);
        }
    }

    /// <summary>Switches the tick of an option of the smithy, and saves it.</summary>
    /// <param name="vCtrl">Its index is the <see cref="KQ_ReinforceCostType"/> of the option.</param>
    public void SetReinforceDoNotSeeAgain(SceneObject? vCheck, KQ_IndexCtrl? vCtrl)
    {
        if (vCheck.Exists() && vCtrl.Exists())
        {
            vCheck.SetActive(!vCheck.Active);
            KQ_ResMGR.a_inst.SaveReinforceInfo((KQ_ReinforceCostType)vCtrl.a_iIndex, Convert.ToByte(vCheck.Active));
        }
    }

    /// <summary>
    /// Remembers that the box has been answered, so that the dismiss list does not run when it closes.
    /// </summary>
    public void ResetDestroyFlag() => m_bDestroyFlag = true;

    /// <summary>Does what a click on the button would do.</summary>
    public void OnExcute(SceneObject? vButton)
    {
        // The timer may end in the same frame in which the player has closed the box.
        if (!Owner.IsPendingDestroy)
            ExecDelegates(vButton.OrNull()?.Get<Button>().OrNull()?.Clicked);
    }

    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        if (m_bDestroyFlag)
            return;

        // The button behind the last visible one has the dismiss list.
        var vDismiss = Buttons.Triggers.At(Buttons.Count);
        ExecDelegates(vDismiss.OrNull()?.Clicked);
    }

    /// <summary>Makes the window large enough for the message and the buttons.</summary>
    private void FitBoard()
    {
        if (Board.OrNull() is not { } vBoard || !m_vMessageLabel.Exists())
            return;

        if (m_eType == KQ_MBType.ThreeButton)
            vBoard.Width = ThreeButtonWidth;

        // The parent of the message is the space that the layout has reserved for it.
        if (m_vMessageLabel.Owner.Parent.OrNull()?.Get<Widget>().OrNull() is { } vSpace)
        {
            // UpdateAnchor calculates the height again.
            vSpace.UpdateAnchor();
            m_vMessageLabel.UpdateAnchor();
            var fMissingHeight = MathF.Max(0, m_vMessageLabel.Height - vSpace.Height);
            vBoard.Height += fMissingHeight;
        }
    }

    /// <summary>Shows a line between the message and the buttons, and makes the window higher for it.</summary>
    private void ShowFootnote(SceneObject? vFootnote)
    {
        if (!vFootnote.Exists())
            return;

        vFootnote.SetActive(true);
        if (!m_bHasFootnote && Board.OrNull() is { } vBoard)
        {
            m_bHasFootnote = true;
            vBoard.Height += FootnoteHeight;

            // The window grows in both directions, so the message moves up by half of it.
            m_vMessageLabel.OrNull()?.Owner.LocalPosition += Vector3.UnitY * FootnoteHeight / 2;
        }
    }
}
