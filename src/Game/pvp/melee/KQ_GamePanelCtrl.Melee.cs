namespace Orvane.Game;

// The controls of the melee field, and the grade and the kills of a free fight.
public partial class KQ_GamePanelCtrl
{
    private const int GradeFlash = 7;
    private const int LastMinute = 60;
    private const int CountedAloud = 10;
    private const int CountdownNotice = 4;
    private const int GradeName = 0,
        GradeFigures = 2;
    private const int ChoiceFight = 1,
        ChoiceWatch = 2;

    private static readonly string[] m_strNumKEYs = [.. Enumerable.Range(0, 10).Select(iDigit => $"num_{iDigit}")];
    private static readonly Colour m_vFormerBestColor = new(1, 160 / 255f, 0, 1);

    /// <summary>Shown on the melee field only.</summary>
    public SceneObject? m_vMeleeSet;

    public KQ_MeleePlayerListCtrl? m_vMeleePlayerListCtrl;

    /// <summary>Slides that list out of sight.</summary>
    public Tween? m_vMeleePlayerListTP;

    /// <summary>The button that leads to watching, and the one that leads into the fight.</summary>
    public SceneObject?[]? m_vMeleeWatchButton;

    /// <summary>Tells a watcher that he is one.</summary>
    public SceneObject? m_vMeleeWatchStateAsk;

    /// <summary>The grade's board, shown in a free fight only.</summary>
    public SceneObject? m_vMeleeProgressRoot;

    /// <summary>By <see cref="KQ_MeleeGradeType"/>, and then the flash of a new grade.</summary>
    public Sprite?[]? m_vMeleeGradeBars;

    /// <summary>The grade's letter, none, and the points.</summary>
    public Label?[]? m_vMeleeGradeText;

    /// <summary>Tells those who have come early when points begin to count.</summary>
    public CountdownLabel? m_vFreeFightStart;

    public SceneObject? m_vMeleeKillERoot;

    /// <summary>The digits of the streak, from the left.</summary>
    public Sprite[] m_vKillCounts = [];

    /// <summary>The best streak.</summary>
    public Label? m_vMeleeBeseKill;

    /// <summary>Pulses while the streak is the best one.</summary>
    public Tween? m_vMeleeKillTweenColor;

    /// <summary>What the last kill gave.</summary>
    public Label? m_vMeleeKillPoint;

    /// <summary>Flashes and sounds behind the digits.</summary>
    public KQ_TimerCtrl? m_vMeleeKillEffectTimer;

    private KQ_MeleeGradeType m_eSaveMeleeGradeType = KQ_MeleeGradeType.None;
    private bool m_bMeleePlayerList;

    /// <summary>The seconds left of the round.</summary>
    private float m_fFreeFightTime;

    public SceneObject? a_vMeleeSet => m_vMeleeSet;

    public KQ_MeleePlayerListCtrl? a_vMeleePlayerListCtrl => m_vMeleePlayerListCtrl;

    public Tween? a_vMeleePlayerListTP => m_vMeleePlayerListTP;

    public SceneObject? a_vMeleeKillERoot => m_vMeleeKillERoot;

    public static Vector3 ResetMeleeBeseKillPosition(Sprite vSprite, bool bBastKill) =>
        vSprite.Owner.LocalPosition + new Vector3(vSprite.Width, bBastKill ? -vSprite.Height / 2 : 0, 0);

    public void InitMelee()
    {
        var bFreeFight = Mode is FreeFightMode;
        m_vMeleeProgressRoot.OrNull()?.SetActive(bFreeFight);
        if (!bFreeFight)
            return;

        m_eSaveMeleeGradeType = Stage.OrNull()?.a_vMainChar.OrNull()?.GetMeleeGrade()?.a_eGradeType
            ?? KQ_MeleeGradeType.None;
        if (Stage.OrNull()?.GetBattleSchedule(KQ_BattleScheduleType.melee, out _, out var dtEnd) == true)
            m_fFreeFightTime = (float)(dtEnd - Time.DeviceNow).TotalSeconds;

        ResetMeleeGrade();
    }

    /// <summary>The countdown stands while the connection is lost, so each status sets it right.</summary>
    public void ResetFreeFightTime(CS_MELEESTATUS_ACK vStatus)
    {
        var bReady = vStatus.btStatus == (byte)KQ_FreeFightStatusType.ready;
        m_fFreeFightTime = vStatus.iSecond;
        if (
            bReady
            && Stage.OrNull()?.GetBattleSchedule(KQ_BattleScheduleType.melee, out var dtStart, out var dtEnd) == true
        )
        {
            m_fFreeFightTime += (float)(dtEnd - dtStart).TotalSeconds;
        }

        ShowTime(m_vSingleTimer, m_fFreeFightTime);
        m_vFreeFightStart.OrNull()?.Owner.SetActive(bReady);
        m_vFreeFightStart.OrNull()?.RunFor(vStatus.iSecond);
    }

    public void ResetMeleeGrade()
    {
        if (
            Stage.OrNull()?.a_vMainChar.OrNull() is not { } vChar
            || vChar.GetMeleeGrade() is not { } vGrade
            || KQ_MeleeGradeData.GetNextMeleeGradeData(vGrade.a_eLeagueType, vGrade.a_eGradeType) is not { } vNext
        )
        {
            return;
        }

        var (iGained, iNeeded) = (vChar.a_iFreeFightPoint - vGrade.a_iCutValue, vNext.a_iCutValue - vGrade.a_iCutValue);
        var bFull = vGrade.a_eGradeType == KQ_MeleeGradeType.S;
        for (var i = 0; i < GradeFlash; i++)
            m_vMeleeGradeBars.At(i).OrNull()?.Owner.SetActive(i == (int)vGrade.a_eGradeType);

        m_vMeleeGradeBars.At((int)vGrade.a_eGradeType).OrNull()?.Fill = bFull ? 1 : (float)iGained / iNeeded;
        m_vMeleeGradeText.At(GradeName).OrNull()?.Text = vGrade.a_eGradeType.ToString();
        m_vMeleeGradeText
            .At(GradeFigures)
            .OrNull()
            ?.SetNumbers(
                bFull ? "text_key_ui_format_wealth" : "text_key_ui_format_val_per_val",
                bFull ? vChar.a_iFreeFightPoint : iGained,
                iNeeded
            );
        if (vGrade.a_eGradeType == m_eSaveMeleeGradeType)
            return;

        m_eSaveMeleeGradeType = vGrade.a_eGradeType;
        ShowAfresh(m_vMeleeGradeBars.At(GradeFlash).OrNull()?.Owner);
        m_vMeleeGradeText.At(GradeName).OrNull()?.Owner.Get<Tween>().OrNull()?.Restart();
    }

    /// <summary>A streak of more than three digits loses its first ones.</summary>
    public void OnFreeFightKillBoard(int iKILL, int iPoint, int iBestKILL)
    {
        if (iBestKILL == 0 || m_vKillCounts.Length == 0)
            return;

        if (!m_bMeleePlayerList)
            ActiveMeleeKillBoard(true);

        var iDigits =
            iKILL < 10 ? 1
            : iKILL < 100 ? 2
            : 3;
        Array.ForEach(m_vKillCounts, vDigit => vDigit.Owner.SetActive(false));
        for (var i = 0; i < iDigits; i++)
        {
            SetKillBoardCount(i, iKILL / (int)Math.Pow(10, iDigits - 1 - i));
            if (i > 0)
                m_vKillCounts[i].Owner.LocalPosition = ResetMeleeBeseKillPosition(m_vKillCounts[i - 1], false);
        }

        ResetFormatKEY(m_vMeleeBeseKill, "text_key_melee_best_streak", iBestKILL);
        m_vMeleeBeseKill.OrNull()?.Owner.LocalPosition = ResetMeleeBeseKillPosition(m_vKillCounts[iDigits - 1], true);
        m_vMeleeKillTweenColor.OrNull()?.Enabled = iKILL == iBestKILL;
        if (iKILL != iBestKILL)
            m_vMeleeBeseKill.OrNull()?.Colour = m_vFormerBestColor;

        if (iPoint > 0 && !m_bMeleePlayerList)
        {
            ResetFormatKEY(m_vMeleeKillPoint, "text_key_ui_format_up_value", iPoint);
            ShowAfresh(m_vMeleeKillPoint.OrNull()?.Owner);
        }

        if (iKILL > 0 && m_vMeleeKillEffectTimer.OrNull()?.Owner is { } vEffect)
        {
            var iWidth = m_vKillCounts.Take(iDigits).Sum(vDigit => (int)vDigit.Width);
            vEffect.LocalPosition = vEffect.LocalPosition with
            {
                X = m_vKillCounts[0].Owner.LocalPosition.X + iWidth / 2,
            };
            ShowAfresh(vEffect);
        }
    }

    public void SetKillBoardCount(int iIndex, int iNum)
    {
        m_vKillCounts[iIndex].Owner.SetActive(true);
        m_vKillCounts[iIndex].SpriteName = m_strNumKEYs[iNum % 10];
        m_vKillCounts[iIndex].UseNaturalSize();
    }

    public void ActiveMeleeKillBoard(bool bActive) => m_vMeleeKillERoot.OrNull()?.SetActive(bActive);

    public void ShowMeleeSet()
    {
        m_vMeleeSet.OrNull()?.SetActive(true);
        m_vMeleePlayerListCtrl.OrNull()?.ResetPosition();
        m_bMeleePlayerList = true;
    }

    public void MeleePlayerList() => ShowMeleePlayerList(!m_bMeleePlayerList);

    public void ShowMeleePlayerList(bool bOpen)
    {
        m_bMeleePlayerList = bOpen;
        m_vMeleePlayerListTP.OrNull()?.Play(!bOpen);
        ActiveMeleeKillBoard(!bOpen && Stage.OrNull()?.a_vMainChar.OrNull()?.a_iBestContinuityKILL > 0);
    }

    /// <summary>Only who stands can change sides.</summary>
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

    public void SelectMeleeType(KQ_IndexCtrl vChoice)
    {
        if (Mode is MeleeMode && vChoice.a_iIndex is ChoiceFight or ChoiceWatch)
            Stage.OrNull()?.OnMeleeBattleTypeChange(vChoice.a_iIndex == ChoiceWatch);
    }

    public void MeleeWatchButton(bool bFights) => m_vMeleeWatchButton.ShowOnly(bFights ? 0 : 1);

    public void MeleeWatchState(bool bWatch) => m_vMeleeWatchStateAsk.OrNull()?.SetActive(bWatch);

    /// <summary>Shows what is left of the round.</summary>
    internal void CountDownFreeFight()
    {
        if (m_vSingleTimer.OrNull() is not { Owner.Active: true } vLabel)
            return;

        var iBefore = (int)m_fFreeFightTime;
        m_fFreeFightTime -= m_fFreeFightTime > 0 ? Time.UnscaledDelta : 0;
        var iLeft = (int)m_fFreeFightTime;
        if (iLeft == iBefore)
            return;

        ShowTime(vLabel, iLeft);
        if (iLeft <= 0)
            vLabel.Owner.Get<KQ_TimerCtrl>().OrNull()?.Enabled = false;
        else if (iLeft <= CountedAloud)
            KQ_ChatCtrl.MeleeBattleNotice(CountdownNotice, $"{iLeft}");

        if (iLeft <= LastMinute)
            vLabel.Owner.Get<ScaleTween>().OrNull()?.Restart();

        if (iLeft <= LastMinute && iBefore > LastMinute)
            vLabel.Owner.Get<TintTween>().OrNull()?.Enabled = true;
    }

    private static void ShowAfresh(SceneObject? vOBJ)
    {
        vOBJ.OrNull()?.SetActive(false);
        vOBJ.OrNull()?.SetActive(true);
    }
}
