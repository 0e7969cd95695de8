namespace Orvane.Game;

/// <summary>
/// A message with up to three buttons. Closed in any other way than by a button, it runs only its dismiss list.
/// </summary>
public partial class KQ_MessageBoxCtrl : KQ_PauseCtrl
{
    private const float ThreeButtonWidth = 560;
    private const float FootnoteHeight = 48;
    private const float RisePerResource = 50;
    private const float ButtonRowHeight = 80;
    private const float RiseFromHand = 128;

    /// <summary>Buttons 0 to 2, then the dismiss trigger.</summary>
    public Button?[]? m_vThreeButtonTriggers;

    /// <summary>Buttons 0 and 1, then the dismiss trigger.</summary>
    public Button?[]? m_vTwoButtonTriggers;

    /// <summary>The button, then the dismiss trigger.</summary>
    public Button?[]? m_vOneButtonTriggers;

    /// <summary>The captions of the three buttons.</summary>
    public LocalizedLabel?[]? m_vThreeButtonKEYs;

    /// <summary>The captions of the two buttons.</summary>
    public LocalizedLabel?[]? m_vTwoButtonKEYs;

    /// <summary>The caption of the single button.</summary>
    public LocalizedLabel?[]? m_vOneButtonKEYs;

    /// <summary>The buttons of each <see cref="KQ_MBType"/>; all start hidden.</summary>
    public SceneObject?[]? m_vButtonGroup;

    /// <summary>The message. The board grows when it needs more lines.</summary>
    public Label? m_vMessageLabel;

    /// <summary>The speakers' pictures, of which at most one is shown.</summary>
    public SceneObject?[]? m_vNpcKinds;

    /// <summary>The ticks for not asking again: one for each reinforcement cost type, then the arena's.</summary>
    public SceneObject?[]? m_vDoNotSeeAgain;

    /// <summary>The window.</summary>
    public SceneObject? m_vBoardSprite;

    /// <summary>The single button.</summary>
    public SceneObject? m_vOneButtonChild;

    /// <summary>Takes the single button's place while the box closes by its timer.</summary>
    public SceneObject? m_vCountdown;

    /// <summary>All of it that lies over the screen.</summary>
    public SceneObject?[]? m_vCover;

    /// <summary>Shown in place of that.</summary>
    public SceneObject? m_vAside;

    /// <summary>The message there.</summary>
    public Label? m_vNews;

    /// <summary>The seconds left to answer a duel request; hidden until first set.</summary>
    public Label? m_vRTDuelTimeLabel;

    /// <summary>On the first of two buttons, which may ask for a price.</summary>
    public MisclickGuard? m_vPrice;

    /// <summary>The signs of the keys that answer over a fight, where no blow does.</summary>
    public SceneObject?[]? m_vKeycaps;

    private KQ_MBType m_eType = KQ_MBType.Count;
    private bool m_bDestroyFlag;
    private bool m_bHasFootnote;
    private int? m_iDuelTime;

    /// <summary>It tells something beside what the player does, and is in nobody's way.</summary>
    public bool IsAside => m_vAside.OrNull()?.Active == true;

    private Widget? Board => m_vBoardSprite.OrNull()?.Get<Widget>();

    private (Button?[]? Triggers, LocalizedLabel?[]? Captions, int Count) Buttons =>
        m_eType switch
        {
            KQ_MBType.OneButton => (m_vOneButtonTriggers, m_vOneButtonKEYs, 1),
            KQ_MBType.TwoButton => (m_vTwoButtonTriggers, m_vTwoButtonKEYs, 2),
            KQ_MBType.ThreeButton => (m_vThreeButtonTriggers, m_vThreeButtonKEYs, 3),
            _ => default,
        };

    /// <summary>Back leaves this box open. For questions behind which the player could do nothing.</summary>
    public static void RequireAnswer(SceneObject? vBox)
    {
        vBox.OrNull()?.Get<KeyBinding>().OrNull()?.Pressed.Clear();
        StaysOpenWhile.Unanswered(vBox);
    }

    /// <summary>
    /// For an answer that cannot be taken back: the first button turns red, and Enter no longer presses it.
    /// </summary>
    public static void WarnOfFirstAnswer(SceneObject? vBox)
    {
        if (vBox.OrNull()?.Get<KQ_MessageBoxCtrl>().OrNull()?.Buttons.Triggers.At(0).OrNull() is { } vButton)
            vButton.Restyle("danger");
    }

    /// <summary>
    /// A routine that ends after a button's callbacks have run, or as failed when the box goes unanswered.
    /// </summary>
    public Coroutine AwaitAnswer()
    {
        return Start(UntilAnswered());

        IEnumerator UntilAnswered()
        {
            while (!m_bDestroyFlag)
                yield return null;
        }
    }

    public void ResetMessageBox(KQ_MBType eType, string? strMSG, string?[]? vKEYs, Callback?[]?[]? vDelegates)
    {
        m_eType = eType;
        m_vMessageLabel.OrNull()?.Text = strMSG ?? "";
        GetButtonGROUP(eType).OrNull()?.SetActive(true);
        ResetButtonTriggers(Buttons.Triggers, vDelegates);
        ResetButtonKEYs(Buttons.Captions, vKEYs);
        m_vPrice.OrNull()?.Enabled = vDelegates is [{ } vYes, ..] && vYes.Any(onYes => onYes is { IsHarmless: false });
        Array.ForEach(m_vKeycaps ?? [], vKeycap => vKeycap.OrNull()?.SetActive(CurrentScreen is KQ_PlayUI));
        FitBoard();
        KeepFromHand();
    }

    /// <summary>The callbacks come after those of the template.</summary>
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

    public void SetNPC(int iIndex)
    {
        if (iIndex >= 0 && iIndex < m_vNpcKinds?.Length)
            m_vNpcKinds.ShowOnly(iIndex);
    }

    /// <summary>Lifts the board for each kind of resource that the last mail brought.</summary>
    public void OutLineMessage() =>
        m_vBoardSprite
            .OrNull()
            ?.LocalPosition += Vector3.UnitY * RisePerResource * KQ_MailMGR.a_inst.a_dicResultResources.Count;

    public void ActiveOneButton(bool bActive)
    {
        m_vOneButtonChild.OrNull()?.SetActive(bActive);
        m_vCountdown.OrNull()?.SetActive(!bActive);
    }

    /// <summary>
    /// Tells the same where it covers nothing, and holds up neither presses nor play. Only its timer answers it.
    /// </summary>
    public void StandAside()
    {
        ResetDestroyFlag();
        CurrentScreen?.UnregUI(Owner);
        Owner.Get<TouchArea>().OrNull()?.Enabled = false;
        foreach (var vPart in m_vCover ?? [])
            vPart.OrNull()?.SetActive(false);
        m_vNews.OrNull()?.Text = m_vMessageLabel.OrNull()?.Text ?? "";
        m_vAside.OrNull()?.SetActive(true);
    }

    public void UpdateRTDuelTimeLabel(int iTime)
    {
        ShowFootnote(m_vRTDuelTimeLabel.OrNull()?.Owner);
        if (iTime != m_iDuelTime)
        {
            m_iDuelTime = iTime;
            ResetFormatKEY(m_vRTDuelTimeLabel, "text_key_seconds", iTime);
        }
    }

    public void EnableDoNotSeeAgain(int iIndex) => ShowFootnote(m_vDoNotSeeAgain.At(iIndex));

    public void SetArenaDoNotSeeAgain(SceneObject? vCheck)
    {
        if (vCheck.Exists())
        {
            vCheck.SetActive(!vCheck.Active);
            KQ_ResMGR.a_inst.a_bArenaDoNotSeeAgain = vCheck.Active;
            KQ_ResMGR.a_inst.SaveLocalConfig(KQ_ResMGR.a_iBundleVersion);
        }
    }

    public void SetReinforceDoNotSeeAgain(SceneObject? vCheck, KQ_IndexCtrl? vCtrl)
    {
        if (vCheck.Exists() && vCtrl.Exists())
        {
            vCheck.SetActive(!vCheck.Active);
            KQ_ResMGR.a_inst.SaveReinforceInfo((KQ_ReinforceCostType)vCtrl.a_iIndex, Convert.ToByte(vCheck.Active));
        }
    }

    /// <summary>The box has been answered, so its dismiss list will not run.</summary>
    public void ResetDestroyFlag() => m_bDestroyFlag = true;

    /// <summary>Runs what a click on that button would.</summary>
    public void OnExcute(SceneObject? vButton)
    {
        // The timer can run out in the very frame in which the player has closed the box.
        if (!Owner.IsPendingDestroy)
            ExecDelegates(vButton.OrNull()?.Get<Button>().OrNull()?.Clicked);
    }

    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        if (!m_bDestroyFlag)
            ExecDelegates(Buttons.Triggers.At(Buttons.Count).OrNull()?.Clicked);
    }

    private void FitBoard()
    {
        if (Board.OrNull() is not { } vBoard || !m_vMessageLabel.Exists())
            return;

        if (m_eType == KQ_MBType.ThreeButton)
            vBoard.Width = ThreeButtonWidth;

        if (m_vMessageLabel.Owner.Parent.OrNull()?.Get<Widget>().OrNull() is { } vRoom)
        {
            vRoom.UpdateAnchor();
            m_vMessageLabel.UpdateAnchor();
            vBoard.Height += MathF.Max(0, m_vMessageLabel.Height - vRoom.Height);
        }
    }

    // Whoever asks by a click and clicks on has not answered yet.
    private void KeepFromHand()
    {
        if (m_eType != KQ_MBType.TwoButton || Board.OrNull()?.ScreenBounds is not { } vBoard)
            return;

        if (
            MisclickGuard.WasLastPressNear(
                Rect.Between(vBoard.Min, new Vector2(vBoard.Max.X, vBoard.Min.Y + ButtonRowHeight))
            )
        )
        {
            m_vBoardSprite.OrNull()?.LocalPosition += Vector3.UnitY * RiseFromHand;
        }
    }

    // A line between the message and the buttons, for which the board grows.
    private void ShowFootnote(SceneObject? vFootnote)
    {
        if (!vFootnote.Exists())
            return;

        vFootnote.SetActive(true);
        if (!m_bHasFootnote && Board.OrNull() is { } vBoard)
        {
            m_bHasFootnote = true;
            vBoard.Height += FootnoteHeight;
            m_vMessageLabel.OrNull()?.Owner.LocalPosition += Vector3.UnitY * FootnoteHeight / 2;
        }
    }
}
