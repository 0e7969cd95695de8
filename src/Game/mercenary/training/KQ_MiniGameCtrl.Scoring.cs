namespace Orvane.Game;

// Grades, the combo window and the score.
public partial class KQ_MiniGameCtrl
{
    public const int m_iComboMaxCount = 5;

    [AssetName(typeof(Drawing))]
    private static readonly string[] m_strComboIconKEY = ["BtnSkill", "BtnUniqueSkill2"];

    /// <summary>By <see cref="Word"/>. Each text is the name of the word's picture in the player's language.</summary>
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

    [Needed]
    public KQ_DirectValueCtrl m_vValueCtrl = null!;
    public ProgressBar? m_vProgress;

    [Needed]
    public Sprite[] m_vCombos = [];

    /// <summary>Its tint and scale tweens play while the combo is nearly perfect.</summary>
    [Needed]
    public Label m_vComboRate = null!;

    public Sprite? m_vClearICON;

    private readonly List<KQ_HitType> m_eCombos = [];
    private readonly KQ_DirectValueData m_vDirectValueData = new();
    private KQ_MiniGameHitData[] m_vHitData = [];
    private string[] m_strWordICONs = [];
    private int m_iClearScore;
    private float m_fComboEffectRate = 1;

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

    /// <summary>The touch button takes the largest ring; of equal ones the leftmost.</summary>
    public void DoTouch()
    {
        if (
            m_vItemCtrls.Where(vLane => vLane.a_bShown).MaxBy(vLane => vLane.a_vTargetScale.X) is
            { a_vTargetScale.X: > 0 } vLargest
        )
        {
            TouchCheck(vLargest.a_iIndex);
        }
    }

    public void TouchCheck(int iIndex)
    {
        if (
            !a_bIsPlaying
            || m_vItemCtrls.ElementAtOrDefault(iIndex) is not { a_bShown: true, a_vIconData: { } vRow } vLane
        )
        {
            return;
        }

        var eHit = KQ_HitType.miss;
        if (vRow.a_eIconType == KQ_ItemIconType.Empty)
        {
            Say(vLane, Word.Bad);
            DoMiss(vRow, iIndex);
        }
        else
        {
            eHit = HitResult(vLane.TouchResult());
            SetTouchScore(eHit, vRow, iIndex);
            TouchPoint(vLane, eHit);
        }

        vLane.OnSound(eHit);
        Release(vLane);
    }

    public KQ_HitType HitResult(float fDistance) =>
        fDistance <= HitData(KQ_HitType.critical).a_fHitRange ? KQ_HitType.critical
        : fDistance <= HitData(KQ_HitType.hit).a_fHitRange ? KQ_HitType.hit
        : KQ_HitType.miss;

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

        float fValue = vRow.a_iValue;
        var iChange = (int)(
            ResetCombos() * ((fValue + fValue * m_vCurrentGradeData.a_fGradeRate) * HitData(eHit).a_fHitRate)
        );
        SetScore(Score + iChange);
        m_vItemCtrls[iIndex].ResetChangevalue(iChange, bIncrease: true);
        if (Score >= m_iClearScore)
            GameClear();
    }

    /// <summary>The value of what must not be touched is negative already.</summary>
    public void DoMiss(KQ_MiniGameIconData vRow, int iIndex)
    {
        if (m_bGameClear)
            return;

        m_eCombos.Clear();
        ResetCombos();
        var iChange =
            Score == 0 ? 0 : Math.Min(vRow.a_iValue + (int)(vRow.a_iValue * m_vCurrentGradeData.a_fGradeRate), Score);
        SetScore(Math.Max(0, vRow.a_eIconType == KQ_ItemIconType.Empty ? Score + iChange : Score - iChange));
        if (iChange != 0)
            m_vItemCtrls[iIndex].ResetChangevalue(iChange, bIncrease: false);
    }

    /// <summary>Only an ordinary target costs anything when its ring runs out.</summary>
    public void TimeOver(int iIndex)
    {
        var vLane = m_vItemCtrls[iIndex];
        if (vLane.a_vIconData is { a_eIconType: > KQ_ItemIconType.Empty } vRow)
        {
            Say(vLane, Word.Miss);
            DoMiss(vRow, iIndex);
        }

        Release(vLane);
    }

    public void ClearAction()
    {
        Show(KQ_ObjectType.btn_stop, false);
        Show(KQ_ObjectType.touch_btn_effect, false);
        Show(KQ_ObjectType.cleared, true);
        m_vClearICON.OrNull()?.SpriteName = Localization.Get("text_key_ui_result_pve_success_text");
        if (m_vValueCtrl.a_vCurrentValueLabel.OrNull()?.Owner.GetOrAdd<ScaleTween>() is not { } vBounce)
            return;

        (vBounce.From, vBounce.To, vBounce.Duration, vBounce.Style) = (
            Vector3.One,
            new Vector3(1.3f),
            0.3f,
            TweenStyle.PingPong
        );
        vBounce.Restart();
    }

    private void TouchPoint(KQ_MiniGameItemCtrl vLane, KQ_HitType eHit)
    {
        var bBonus = vLane.a_vIconData?.a_eIconType == KQ_ItemIconType.bonus;
        if (eHit == KQ_HitType.critical)
            Say(vLane, bBonus ? Word.Excellent : Word.Critical);
        else if (eHit == KQ_HitType.hit)
            Say(vLane, bBonus ? Word.Great : Word.Hit);
        else if (!bBonus)
            Say(vLane, Word.Miss);

        if (eHit == KQ_HitType.miss && !bBonus)
            vLane.ShowMissedRing();
        else
            vLane.ShowTouch(eHit);
    }

    private void ResetEffectIcon() => m_strWordICONs = Array.ConvertAll(m_strWordKEYs, Localization.Get);

    private void Say(KQ_MiniGameItemCtrl vLane, Word eWord) => vLane.ResetResultICON(m_strWordICONs[(int)eWord]);

    private KQ_MiniGameHitData HitData(KQ_HitType eHit) => m_vHitData[(int)eHit];

    private void InitPlayerMiniGameData()
    {
        float fTarget = m_vCurrentGradeData.a_iClearScore;
        m_iClearScore = (int)(fTarget + fTarget * m_vCurrentGradeData.a_fGradeRate);
        m_vProgress.OrNull()?.Value = (float)Score / m_iClearScore;
        m_vValueCtrl.SetStartMiniGameValue(Score);
        Timer();
        m_vHitData =
        [
            .. Enumerable
                .Range(1, (int)KQ_HitType.Count)
                .Select(iID =>
                    KQ_GlobalChartMGR.a_inst.GetData<KQ_MiniGameHitData>(KQ_ChartType.MiniGameHit, iID) ?? new()
                ),
        ];
        m_fComboEffectRate =
            1
            + (m_iComboMaxCount - 1) * HitData(KQ_HitType.critical).a_fComboValue
            + HitData(KQ_HitType.hit).a_fComboValue;
        ResetFormatKEY(m_vClearCount, "text_key_ui_minigame_clear_count", ClearCount);
    }

    private void Release(KQ_MiniGameItemCtrl vLane)
    {
        m_iIndexs.Add(vLane.a_iIndex);
        vLane.Hide();
    }

    private void SetScore(int iScore)
    {
        (m_vDirectValueData.a_lBeforeValue, m_vDirectValueData.a_lAfterValue) = (Score, iScore);
        m_vMercenaryData.a_iMiniGameScore = iScore;
        m_vValueCtrl.ResetMiniGameValues(m_vDirectValueData);
        m_vProgress.OrNull()?.Value = (float)iScore / m_iClearScore;
    }

    /// <summary>Shows the window, and gives its multiplier.</summary>
    private float ResetCombos()
    {
        var fRate = 1f;
        for (var i = 0; i < m_vCombos.Length; i++)
        {
            m_vCombos[i].Owner.SetActive(i < m_eCombos.Count);
            if (i >= m_eCombos.Count)
                continue;

            m_vCombos[i].SpriteName = m_strComboIconKEY[m_eCombos[i] == KQ_HitType.critical ? 1 : 0];
            fRate += HitData(m_eCombos[i]).a_fComboValue;
        }

        ResetComboEffect(fRate);
        ResetComboRate(fRate);
        return fRate;
    }

    private void ResetComboRate(float fRate) =>
        m_vComboRate.SetNumbers("text_key_training_rate", (int)fRate, (int)(fRate % 1 * 10));

    private void ResetComboEffect(float fRate)
    {
        foreach (
            var vTween in (ReadOnlySpan<Tween?>)
                [m_vComboRate.Owner.Get<TintTween>(), m_vComboRate.Owner.Get<ScaleTween>()]
        )
        {
            vTween.OrNull()?.Enabled = fRate >= m_fComboEffectRate;
            if (fRate < m_fComboEffectRate)
                vTween.OrNull()?.ResetToStart();
        }
    }
}
