namespace Orvane.Game;

// Touches, score and combos of the training.
public partial class KQ_MiniGameCtrl
{
    /// <summary>Number of successful touches in a row that count for the combo.</summary>
    public const int m_iComboMaxCount = 5;

    /// <summary>Pictures of the combo: [0] hit, [1] critical hit.</summary>
    [AssetName(typeof(Drawing))]
    private static readonly string[] m_strComboIconKEY = ["BtnSkill", "BtnUniqueSkill2"];

    /// <summary>
    /// Text keys by <see cref="Word"/>. Each text is the name of the picture that shows the word in the player's
    /// language.
    /// </summary>
    [TextKey]
    private static readonly string[] m_strWordKEYs =
    [
        "text_key_ui_minigame_bad_text",
        "text_key_ui_minigame_great_text",
        "text_key_ui_minigame_excellent_text",
        "text_key_ui_minigame_hit_text",
        "text_key_ui_minigame_critical_text",
        "text_key_ui_minigame_miss_text",
    ];

    /// <summary>Shows the score.</summary>
    [Needed]
    public KQ_DirectValueCtrl m_vValueCtrl = null!;
    public ProgressBar? m_vProgress;

    [Needed]
    public Sprite[] m_vCombos = [];

    /// <summary>Shows the combo's multiplier. It blinks and grows while the combo is nearly perfect.</summary>
    [Needed]
    public Label m_vComboRate = null!;

    public Sprite? m_vClearICON;

    private readonly List<KQ_HitType> m_eCombos = [];
    private readonly KQ_DirectValueData m_vDirectValueData = new();
    private KQ_MiniGameHitData[] m_vHitData = [];
    private string[] m_strWordICONs = [];
    private int m_iClearScore;

    /// <summary>Multiplier from which the combo's label is animated: all touches but one are critical.</summary>
    private float m_fComboEffectRate = 1;

    /// <summary>Words that appear above a lane after a touch.</summary>
    private enum Word
    {
        Bad,
        Great,
        Excellent,
        Hit,
        Critical,
        Miss,
    }

    private int Score => m_vMercenaryData.a_iMiniGameScore;

    /// <summary>Touches the lane with the largest ring. If several are equal, the leftmost.</summary>
    public void DoTouch()
    {
        var vLargest = m_vItemCtrls.Where(vLane => vLane.a_bShown).MaxBy(vLane => vLane.a_vTargetScale.X);
        if (vLargest != null && vLargest.a_vTargetScale.X > 0)
            TouchCheck(vLargest.a_iIndex);
    }

    /// <summary>Scores a touch on a lane by how close its ring is to the goal, and empties the lane.</summary>
    public void TouchCheck(int iIndex)
    {
        var vLane = m_vItemCtrls.ElementAtOrDefault(iIndex);
        if (!a_bIsPlaying || vLane == null || !vLane.a_bShown)
            return;

        var vRow = vLane.a_vIconData;
        if (vRow == null)
            return;

        var eHit = KQ_HitType.miss;
        bool bIsDecoy = vRow.a_eIconType == KQ_ItemIconType.Empty;
        if (bIsDecoy)
        {
            ShowWord(vLane, Word.Bad);
            DoMiss(vRow, iIndex);
        }
        else
        {
            float fDistanceToGoal = vLane.TouchResult();
            eHit = HitResult(fDistanceToGoal);
            SetTouchScore(eHit, vRow, iIndex);
            TouchPoint(vLane, eHit);
        }

        vLane.OnSound(eHit);
        EmptyLane(vLane);
    }

    /// <summary>Returns how good a touch is.</summary>
    /// <param name="fDistance">Difference between the sizes of the ring and the goal.</param>
    public KQ_HitType HitResult(float fDistance)
    {
        if (fDistance <= HitData(KQ_HitType.critical).a_fHitRange)
            return KQ_HitType.critical;
        if (fDistance <= HitData(KQ_HitType.hit).a_fHitRange)
            return KQ_HitType.hit;

        return KQ_HitType.miss;
    }

    /// <summary>
    /// Adds the score of a successful touch, multiplied by the combo, and ends the training if the target score is
    /// reached. A missed bonus costs nothing.
    /// </summary>
    public void SetTouchScore(KQ_HitType eHit, KQ_MiniGameIconData vRow, int iIndex)
    {
        if (eHit == KQ_HitType.miss)
        {
            if (vRow.a_eIconType != KQ_ItemIconType.bonus)
                DoMiss(vRow, iIndex);

            return;
        }

        m_eCombos.Add(eHit);
        if (m_eCombos.Count > m_iComboMaxCount)
            m_eCombos.RemoveAt(0);

        float fComboRate = UpdateComboRate();
        float fValue = vRow.a_iValue;
        float fGradeBonus = fValue * m_vCurrentGradeData.a_fGradeRate;
        int iChange = (int)(fComboRate * ((fValue + fGradeBonus) * HitData(eHit).a_fHitRate));
        SetScore(Score + iChange);
        m_vItemCtrls[iIndex].ResetChangevalue(iChange, bIncrease: true);
        if (Score >= m_iClearScore)
            GameClear();
    }

    /// <summary>Ends the combo and takes points away, after a miss or a touch on a decoy.</summary>
    public void DoMiss(KQ_MiniGameIconData vRow, int iIndex)
    {
        if (m_bGameClear)
            return;

        m_eCombos.Clear();
        UpdateComboRate();
        if (Score == 0)
        {
            // There are no points to take away. Only update what the window shows.
            SetScore(0);
            return;
        }

        int iLoss = LossOf(vRow);
        SetScore(Math.Max(0, Score - iLoss));
        if (iLoss != 0)
            m_vItemCtrls[iIndex].ResetChangevalue(iLoss, bIncrease: false);
    }

    /// <summary>
    /// Returns the points that the window shows as lost. For a missed target, these are at most the points that the
    /// player has. A decoy, whose value in the table is negative, always shows its whole value.
    /// </summary>
    private int LossOf(KQ_MiniGameIconData vRow)
    {
        int iValueInGrade = vRow.a_iValue + (int)(vRow.a_iValue * m_vCurrentGradeData.a_fGradeRate);
        bool bIsDecoy = iValueInGrade < 0;
        return bIsDecoy ? -iValueInGrade : Math.Min(iValueInGrade, Score);
    }

    /// <summary>
    /// Empties a lane whose target the player has not touched in time. Only a normal target then counts as a miss.
    /// </summary>
    public void TimeOver(int iIndex)
    {
        var vLane = m_vItemCtrls[iIndex];
        var vRow = vLane.a_vIconData;
        bool bIsNormalTarget = vRow != null && vRow.a_eIconType is not (KQ_ItemIconType.bonus or KQ_ItemIconType.Empty);
        if (bIsNormalTarget)
        {
            ShowWord(vLane, Word.Miss);
            DoMiss(vRow!, iIndex);
        }

        EmptyLane(vLane);
    }

    /// <summary>Shows that the training is cleared.</summary>
    public void ClearAction()
    {
        ShowPart(KQ_ObjectType.btn_stop, false);
        ShowPart(KQ_ObjectType.touch_btn_effect, false);
        ShowPart(KQ_ObjectType.cleared, true);

        // Each language has its own picture of the word, so the text is the name of that picture.
        m_vClearICON.OrNull()?.SpriteName = Localization.Get("text_key_ui_result_pve_success_text");

        var vScoreLabel = m_vValueCtrl.a_vCurrentValueLabel.OrNull();
        if (vScoreLabel == null)
            return;

        var vBounce = vScoreLabel.Owner.GetOrAdd<ScaleTween>();
        vBounce.From = Vector3.One;
        vBounce.To = new Vector3(1.3f);
        vBounce.Duration = 0.3f;
        vBounce.Style = TweenStyle.PingPong;
        vBounce.Restart();
    }

    /// <summary>Shows above the lane how good a touch was.</summary>
    private void TouchPoint(KQ_MiniGameItemCtrl vLane, KQ_HitType eHit)
    {
        bool bIsBonus = vLane.a_vIconData?.a_eIconType == KQ_ItemIconType.bonus;
        if (eHit == KQ_HitType.miss && !bIsBonus)
        {
            ShowWord(vLane, Word.Miss);
            vLane.ShowMissedRing();
            return;
        }

        if (eHit == KQ_HitType.critical)
            ShowWord(vLane, bIsBonus ? Word.Excellent : Word.Critical);
        else if (eHit == KQ_HitType.hit)
            ShowWord(vLane, bIsBonus ? Word.Great : Word.Hit);

        // A missed bonus costs nothing. So it gets no word, and its touch is marked like a good one.
        vLane.ShowTouch(eHit);
    }

    /// <summary>Loads the names of the pictures with words in the player's language.</summary>
    private void ResetEffectIcon() => m_strWordICONs = Array.ConvertAll(m_strWordKEYs, Localization.Get);

    private void ShowWord(KQ_MiniGameItemCtrl vLane, Word eWord) => vLane.ResetResultICON(m_strWordICONs[(int)eWord]);

    private KQ_MiniGameHitData HitData(KQ_HitType eHit) => m_vHitData[(int)eHit];

    /// <summary>Shows the hero's saved score and time, and prepares the rules of the current grade.</summary>
    private void InitPlayerMiniGameData()
    {
        float fTarget = m_vCurrentGradeData.a_iClearScore;
        m_iClearScore = (int)(fTarget + fTarget * m_vCurrentGradeData.a_fGradeRate);
        m_vProgress.OrNull()?.Value = (float)Score / m_iClearScore;
        m_vValueCtrl.SetStartMiniGameValue(Score);
        Timer();
        ResetFormatKEY(m_vClearCount, "text_key_ui_minigame_clear_count", ClearCount);
        LoadHitRules();
    }

    /// <summary>Loads the points for each kind of hit, and when a combo gets its effect.</summary>
    private void LoadHitRules()
    {
        m_vHitData = new KQ_MiniGameHitData[(int)KQ_HitType.Count];
        for (int i = 0; i < m_vHitData.Length; i++)
        {
            var vRow = KQ_GlobalChartMGR.a_inst.GetData<KQ_MiniGameHitData>(KQ_ChartType.MiniGameHit, i + 1);
            m_vHitData[i] = vRow ?? new KQ_MiniGameHitData();
        }

        // The multiplier at which the combo gets its effect: all touches of a full combo are critical except one.
        m_fComboEffectRate =
            1
            + (m_iComboMaxCount - 1) * HitData(KQ_HitType.critical).a_fComboValue
            + HitData(KQ_HitType.hit).a_fComboValue;
    }

    /// <summary>Hides the lane's target, so that the next one can appear there.</summary>
    private void EmptyLane(KQ_MiniGameItemCtrl vLane)
    {
        m_iIndexs.Add(vLane.a_iIndex);
        vLane.Hide();
    }

    private void SetScore(int iScore)
    {
        m_vDirectValueData.a_lBeforeValue = Score;
        m_vDirectValueData.a_lAfterValue = iScore;
        m_vMercenaryData.a_iMiniGameScore = iScore;
        m_vValueCtrl.ResetMiniGameValues(m_vDirectValueData);
        m_vProgress.OrNull()?.Value = (float)iScore / m_iClearScore;
    }

    /// <summary>Shows the last touches of the combo, and returns the multiplier that they bring.</summary>
    private float UpdateComboRate()
    {
        float fRate = 1;
        for (int i = 0; i < m_vCombos.Length; i++)
        {
            bool bHasTouch = i < m_eCombos.Count;
            m_vCombos[i].Owner.SetActive(bHasTouch);
            if (!bHasTouch)
                continue;

            m_vCombos[i].SpriteName = m_strComboIconKEY[m_eCombos[i] == KQ_HitType.critical ? 1 : 0];
            fRate += HitData(m_eCombos[i]).a_fComboValue;
        }

        ResetComboEffect(fRate);
        ResetComboRate(fRate);
        return fRate;
    }

    /// <summary>Shows the multiplier with one decimal place.</summary>
    private void ResetComboRate(float fRate) =>
        m_vComboRate.SetNumbers("text_key_training_rate", (int)fRate, (int)(fRate % 1 * 10));

    /// <summary>Animates the multiplier while the combo is nearly perfect.</summary>
    private void ResetComboEffect(float fRate)
    {
        bool bIsNearlyPerfect = fRate >= m_fComboEffectRate;
        ReadOnlySpan<Tween?> vTweens = [m_vComboRate.Owner.Get<TintTween>(), m_vComboRate.Owner.Get<ScaleTween>()];
        foreach (var vTween in vTweens)
        {
            vTween.OrNull()?.Enabled = bIsNearlyPerfect;
            if (!bIsNearlyPerfect)
                vTween.OrNull()?.ResetToStart();
        }
    }
}
