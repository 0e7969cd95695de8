namespace Orvane.Game;

// The panel in the melee, and the grade and kills of a free fight.
public partial class KQ_GamePanelCtrl
{
    /// <summary>Number of grades, and of their gauges.</summary>
    private const int GradeCount = 7;

    // Indices of m_vMeleeGradeBars and m_vMeleeGradeText.
    private const int GradeFlash = GradeCount;
    private const int GradeName = 0;
    private const int GradePoints = 2;

    /// <summary>Seconds before the end of a free fight from which the remaining time is highlighted.</summary>
    private const int HighlightedSeconds = 60;

    /// <summary>Seconds before the end that are announced in the chat, one by one.</summary>
    private const int AnnouncedSeconds = 10;

    /// <summary>Number of the chat notice that announces a second.</summary>
    private const int CountdownNotice = 4;

    // Choices of the player in the melee.
    private const int ChoiceFight = 1;
    private const int ChoiceWatch = 2;

    private static readonly string[] m_strNumKEYs = [.. Enumerable.Range(0, 10).Select(iDigit => $"num_{iDigit}")];

    /// <summary>Colour of the best killing streak while the current one is lower.</summary>
    private static readonly Colour m_vFormerBestColor = new(1, 160 / 255f, 0, 1);

    /// <summary>Contains all parts that only the melee has.</summary>
    public SceneObject? m_vMeleeSet;

    public KQ_MeleePlayerListCtrl? m_vMeleePlayerListCtrl;

    /// <summary>Moves the player list out of the screen.</summary>
    public Tween? m_vMeleePlayerListTP;

    /// <summary>[0] button to watch, [1] button to fight.</summary>
    public SceneObject?[]? m_vMeleeWatchButton;

    /// <summary>Says that the player is watching.</summary>
    public SceneObject? m_vMeleeWatchStateAsk;

    /// <summary>Contains the grade. Only shown in a free fight.</summary>
    public SceneObject? m_vMeleeProgressRoot;

    /// <summary>Gauges by <see cref="KQ_MeleeGradeType"/>, followed by the effect for a new grade.</summary>
    public Sprite?[]? m_vMeleeGradeBars;

    /// <summary>[0] name of the grade, [1] unused, [2] points.</summary>
    public Label?[]? m_vMeleeGradeText;

    /// <summary>Says to players who are early when the points begin to count.</summary>
    public CountdownLabel? m_vFreeFightStart;

    /// <summary>Contains the killing streak.</summary>
    public SceneObject? m_vMeleeKillERoot;

    /// <summary>Digits of the killing streak, from the left.</summary>
    public Sprite[] m_vKillCounts = [];

    /// <summary>Shows the best killing streak.</summary>
    public Label? m_vMeleeBeseKill;

    /// <summary>Animates the best streak while the current one is equal to it.</summary>
    public Tween? m_vMeleeKillTweenColor;

    /// <summary>Shows the points for the last kill.</summary>
    public Label? m_vMeleeKillPoint;

    /// <summary>Effect and sound behind the digits after a kill.</summary>
    public KQ_TimerCtrl? m_vMeleeKillEffectTimer;

    /// <summary>The grade that is shown. A change is celebrated.</summary>
    private KQ_MeleeGradeType m_eSaveMeleeGradeType = KQ_MeleeGradeType.None;

    /// <summary>Whether the player list of the melee is open.</summary>
    private bool m_bMeleePlayerList;

    /// <summary>Remaining seconds of the free fight.</summary>
    private float m_fFreeFightTime;

    public SceneObject? a_vMeleeSet => m_vMeleeSet;

    public KQ_MeleePlayerListCtrl? a_vMeleePlayerListCtrl => m_vMeleePlayerListCtrl;

    public Tween? a_vMeleePlayerListTP => m_vMeleePlayerListTP;

    public SceneObject? a_vMeleeKillERoot => m_vMeleeKillERoot;

    /// <summary>Returns the position to the right of a digit.</summary>
    /// <param name="bBastKill">Whether it is for the best streak, which is placed lower than the digits.</param>
    public static Vector3 ResetMeleeBeseKillPosition(Sprite vSprite, bool bBastKill) =>
        vSprite.Owner.LocalPosition + new Vector3(vSprite.Width, bBastKill ? -vSprite.Height / 2 : 0, 0);

    /// <summary>
    /// Shows the grade and the remaining time at the start of a free fight. Hides the grade in all other modes.
    /// </summary>
    public void InitMelee()
    {
        bool bIsFreeFight = Mode is FreeFightMode;
        m_vMeleeProgressRoot.OrNull()?.SetActive(bIsFreeFight);
        if (!bIsFreeFight)
            return;

        // Remember the first grade, so that ResetMeleeGrade does not celebrate it as a new one.
        var vStage = Stage.OrNull();
        var vGrade = vStage?.a_vMainChar.OrNull()?.GetMeleeGrade();
        m_eSaveMeleeGradeType = vGrade?.a_eGradeType ?? KQ_MeleeGradeType.None;

        // The schedule calls free fights "melee".
        if (vStage != null && vStage.GetBattleSchedule(KQ_BattleScheduleType.melee, out _, out var dtEnd))
            m_fFreeFightTime = (float)(dtEnd - Time.DeviceNow).TotalSeconds;

        ResetMeleeGrade();
    }

    /// <summary>
    /// Corrects the remaining time when the room server has sent it, because the panel does not count while the
    /// connection is lost.
    /// </summary>
    public void ResetFreeFightTime(CS_MELEESTATUS_ACK vStatus)
    {
        m_fFreeFightTime = vStatus.iSecond;

        bool bIsAboutToBegin = vStatus.btStatus == (byte)KQ_FreeFightStatusType.ready;
        m_vFreeFightStart.OrNull()?.Owner.SetActive(bIsAboutToBegin);
        if (bIsAboutToBegin)
        {
            // The message contains the seconds until the start, and the whole fight comes after them.
            m_vFreeFightStart.OrNull()?.RunFor(vStatus.iSecond);
            m_fFreeFightTime += GetFreeFightDuration();
        }

        ShowTime(m_vSingleTimer, m_fFreeFightTime);
    }

    /// <summary>Returns how many seconds a free fight lasts, or 0 if the times are unknown.</summary>
    private static float GetFreeFightDuration()
    {
        var vStage = Stage.OrNull();
        if (vStage == null || !vStage.GetBattleSchedule(KQ_BattleScheduleType.melee, out var dtStart, out var dtEnd))
            return 0;

        return (float)(dtEnd - dtStart).TotalSeconds;
    }

    /// <summary>Shows the player's grade and how close they are to the next one. Celebrates a new grade.</summary>
    public void ResetMeleeGrade()
    {
        var vChar = Stage.OrNull()?.a_vMainChar.OrNull();
        var vGrade = vChar?.GetMeleeGrade();
        if (vChar == null || vGrade == null)
            return;

        var vNextGrade = KQ_MeleeGradeData.GetNextMeleeGradeData(vGrade.a_eLeagueType, vGrade.a_eGradeType);
        if (vNextGrade == null)
            return;

        m_vMeleeGradeText.At(GradeName).OrNull()?.Text = vGrade.a_eGradeType.ToString();
        ShowPointsInGrade(vChar.a_iFreeFightPoint, vGrade, vNextGrade);

        bool bIsNewGrade = vGrade.a_eGradeType != m_eSaveMeleeGradeType;
        m_eSaveMeleeGradeType = vGrade.a_eGradeType;
        if (bIsNewGrade)
            CelebrateGrade();
    }

    /// <summary>
    /// Shows the gauge of the player's grade, which fills up until the next grade begins. The gauge of the best grade
    /// is always full.
    /// </summary>
    private void ShowPointsInGrade(int iPoints, KQ_MeleeGradeData vGrade, KQ_MeleeGradeData vNextGrade)
    {
        int iGrade = (int)vGrade.a_eGradeType;
        for (int i = 0; i < GradeCount; i++)
            m_vMeleeGradeBars.At(i).OrNull()?.Owner.SetActive(i == iGrade);

        var vGauge = m_vMeleeGradeBars.At(iGrade).OrNull();
        var vPointsLabel = m_vMeleeGradeText.At(GradePoints).OrNull();
        if (vGrade.a_eGradeType == KQ_MeleeGradeType.S)
        {
            vGauge?.Fill = 1;
            vPointsLabel?.SetNumbers(PlainValueKey, iPoints);
            return;
        }

        int iPointsInGrade = iPoints - vGrade.a_iCutValue;
        int iRequiredPoints = vNextGrade.a_iCutValue - vGrade.a_iCutValue;
        vGauge?.Fill = (float)iPointsInGrade / iRequiredPoints;
        vPointsLabel?.SetNumbers("text_key_ui_format_val_per_val", iPointsInGrade, iRequiredPoints);
    }

    private void CelebrateGrade()
    {
        Reactivate(m_vMeleeGradeBars.At(GradeFlash).OrNull()?.Owner);
        m_vMeleeGradeText.At(GradeName).OrNull()?.Owner.Get<Tween>().OrNull()?.Restart();
    }

    /// <summary>
    /// Shows the killing streak, the best streak, and the points for a kill. They have the same place as the player
    /// list of the melee, so they stay hidden while the list is open.
    /// </summary>
    /// <param name="iKILL">Current streak. Only its last three digits are shown.</param>
    /// <param name="iPoint">Points for the last kill, or 0.</param>
    /// <param name="iBestKILL">Best streak. Nothing is shown while it is 0.</param>
    public void OnFreeFightKillBoard(int iKILL, int iPoint, int iBestKILL)
    {
        if (iBestKILL == 0 || m_vKillCounts.Length == 0)
            return;

        bool bIsListOpen = m_bMeleePlayerList;
        if (!bIsListOpen)
            ActiveMeleeKillBoard(true);

        // Update the streaks even while they are hidden. They appear again when the list closes.
        var vDigits = ShowStreakDigits(iKILL);
        ShowBestStreak(iBestKILL, bIsCurrent: iKILL == iBestKILL, vRightOf: vDigits[^1]);
        if (iPoint > 0 && !bIsListOpen)
            ShowPointsForKill(iPoint);

        if (iKILL > 0)
            PlayStreakEffect(vDigits);
    }

    private void ShowPointsForKill(int iPoint)
    {
        ResetFormatKEY(m_vMeleeKillPoint, "text_key_ui_format_up_value", iPoint);
        Reactivate(m_vMeleeKillPoint.OrNull()?.Owner);
    }

    /// <summary>Shows the digits of the killing streak side by side, and returns them.</summary>
    private Sprite[] ShowStreakDigits(int iStreak)
    {
        int iDigits = iStreak switch
        {
            < 10 => 1,
            < 100 => 2,
            _ => 3,
        };
        Array.ForEach(m_vKillCounts, vDigit => vDigit.Owner.SetActive(false));
        for (int i = 0; i < iDigits; i++)
        {
            int iPlaceValue = (int)Math.Pow(10, iDigits - 1 - i);
            int iDigit = iStreak / iPlaceValue % 10;
            SetKillBoardCount(i, iDigit);

            // Digits have different widths, so each begins where the one before it ends.
            if (i > 0)
            {
                var vEndOfPrevious = ResetMeleeBeseKillPosition(m_vKillCounts[i - 1], bBastKill: false);
                m_vKillCounts[i].Owner.LocalPosition = vEndOfPrevious;
            }
        }

        return m_vKillCounts[..iDigits];
    }

    /// <param name="vRightOf">The best streak is shown to the right of this sprite.</param>
    private void ShowBestStreak(int iBestStreak, bool bIsCurrent, Sprite vRightOf)
    {
        var vFormattedStreak = new LocalizedText("text_key_ui_format_wealth", iBestStreak);
        ResetFormatKEY(m_vMeleeBeseKill, "text_key_ui_max_point", vFormattedStreak);
        m_vMeleeBeseKill.OrNull()?.Owner.LocalPosition = ResetMeleeBeseKillPosition(vRightOf, bBastKill: true);
        m_vMeleeKillTweenColor.OrNull()?.Enabled = bIsCurrent;
        if (!bIsCurrent)
            m_vMeleeBeseKill.OrNull()?.Colour = m_vFormerBestColor;
    }

    /// <summary>Plays the effect for a kill in the middle of the digits.</summary>
    private void PlayStreakEffect(Sprite[] vDigits)
    {
        var vEffect = m_vMeleeKillEffectTimer.OrNull()?.Owner;
        if (vEffect == null)
            return;

        int iWidth = vDigits.Sum(vDigit => (int)vDigit.Width);
        float fCentre = vDigits[0].Owner.LocalPosition.X + iWidth / 2;
        vEffect.LocalPosition = vEffect.LocalPosition with { X = fCentre };
        Reactivate(vEffect);
    }

    /// <summary>Shows the last digit of a number at a place of the killing streak.</summary>
    public void SetKillBoardCount(int iIndex, int iNum)
    {
        m_vKillCounts[iIndex].Owner.SetActive(true);
        m_vKillCounts[iIndex].SpriteName = m_strNumKEYs[iNum % 10];
        m_vKillCounts[iIndex].UseNaturalSize();
    }

    public void ActiveMeleeKillBoard(bool bActive) => m_vMeleeKillERoot.OrNull()?.SetActive(bActive);

    /// <summary>Shows the parts of the panel that only the melee has.</summary>
    public void ShowMeleeSet()
    {
        m_vMeleeSet.OrNull()?.SetActive(true);
        m_vMeleePlayerListCtrl.OrNull()?.ResetPosition();
        m_bMeleePlayerList = true;
    }

    /// <summary>Shows the controls that the player needs to fight, or to watch.</summary>
    public void ShowMeleeRole(bool bFights)
    {
        a_vPotionCtrl.OrNull()?.Owner.SetActive(bFights);
        ShowMeleePlayerList(bOpen: !bFights);
        MeleeWatchButton(bFights);
        MeleeWatchState(bWatch: !bFights);
    }

    /// <summary>Opens or closes the player list of the melee.</summary>
    public void MeleePlayerList() => ShowMeleePlayerList(!m_bMeleePlayerList);

    /// <summary>Opens or closes the player list. The killing streak is hidden meanwhile.</summary>
    public void ShowMeleePlayerList(bool bOpen)
    {
        m_bMeleePlayerList = bOpen;
        m_vMeleePlayerListTP.OrNull()?.Play(!bOpen);
        ActiveMeleeKillBoard(!bOpen && Stage.OrNull()?.a_vMainChar.OrNull()?.a_iBestContinuityKILL > 0);
    }

    /// <summary>
    /// Asks whether the player wants to begin or stop fighting. The question closes if the player's hero dies.
    /// </summary>
    /// <param name="vChoice">Its index is <see cref="ChoiceFight"/> or <see cref="ChoiceWatch"/>.</param>
    public void MeleeBattleMessage(KQ_IndexCtrl vChoice)
    {
        var vQuestion = Stage
            .OrNull()
            ?.MessageBox(
                KQ_MBType.TwoButton,
                Localization.Get("text_key_ui_melee_battle_check"),
                [m_strOkKEY, "text_key_ui_cancel"],
                [
                    [new Callback(this, nameof(SelectMeleeType), vChoice)],
                ],
                bTimer: true
            );
        StaysOpenWhile.Set(vQuestion, () => Stage is { MainCharIsDead: false });
    }

    /// <summary>Begins or stops fighting in the melee.</summary>
    public void SelectMeleeType(KQ_IndexCtrl vChoice)
    {
        if (Mode is MeleeMode && vChoice.a_iIndex is ChoiceFight or ChoiceWatch)
            Stage.OrNull()?.OnMeleeBattleTypeChange(vChoice.a_iIndex == ChoiceWatch);
    }

    public void MeleeWatchButton(bool bFights) => m_vMeleeWatchButton.ShowOnly(bFights ? 0 : 1);

    public void MeleeWatchState(bool bWatch) => m_vMeleeWatchStateAsk.OrNull()?.SetActive(bWatch);

    /// <summary>
    /// Counts the remaining time of a free fight down. Runs in every frame, but only updates the label when the second
    /// has changed.
    /// </summary>
    internal void CountDownFreeFight()
    {
        var vLabel = m_vSingleTimer.OrNull();
        if (vLabel == null || !vLabel.Owner.Active)
            return;

        int iSecondsBefore = (int)m_fFreeFightTime;
        if (m_fFreeFightTime > 0)
            m_fFreeFightTime -= Time.UnscaledDelta;

        int iSeconds = (int)m_fFreeFightTime;
        if (iSeconds == iSecondsBefore)
            return;

        ShowTime(vLabel, iSeconds);
        if (iSeconds <= 0)
            StopRepeatedEffect(vLabel);
        else if (iSeconds <= AnnouncedSeconds)
            KQ_ChatCtrl.MeleeBattleNotice(CountdownNotice, $"{iSeconds}");

        // The time pulses in each of the last seconds, and once more at 0.
        if (iSeconds <= HighlightedSeconds)
            HighlightTime(vLabel, bIsFirstSecond: iSecondsBefore > HighlightedSeconds);
    }

    /// <summary>Ends an effect on the remaining time, if the layout repeats one with a timer.</summary>
    private static void StopRepeatedEffect(Label vLabel) => vLabel.Owner.Get<KQ_TimerCtrl>().OrNull()?.Enabled = false;

    /// <summary>Lets the remaining time pulse once. In the first second, it also begins to change its colour.</summary>
    private static void HighlightTime(Label vLabel, bool bIsFirstSecond)
    {
        vLabel.Owner.Get<ScaleTween>().OrNull()?.Restart();
        if (bIsFirstSecond)
            vLabel.Owner.Get<TintTween>().OrNull()?.Enabled = true;
    }

    /// <summary>
    /// Hides an object and shows it again, which starts its animations and sounds from the beginning.
    /// </summary>
    private static void Reactivate(SceneObject? vOBJ)
    {
        vOBJ.OrNull()?.SetActive(false);
        vOBJ.OrNull()?.SetActive(true);
    }
}
