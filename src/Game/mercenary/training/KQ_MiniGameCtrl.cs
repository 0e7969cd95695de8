namespace Orvane.Game;

/// <summary>The training: targets appear in five lanes, and are to be touched when their ring meets the goal.</summary>
public partial class KQ_MiniGameCtrl : KQ_SimpleComp
{
    public const int m_iMiniItemIconCount = 5;

    [AssetName(typeof(Drawing))]
    private static readonly string[] m_strWeaponKEYs =
    [
        "btn_attack_warrior",
        "btn_attack_Assasin",
        "btn_attack_Wizard",
    ];

    /// <summary>The parent of the lanes.</summary>
    [Needed]
    public Grid m_vGameItemRoot = null!;

    /// <summary>By <see cref="KQ_ObjectType"/>.</summary>
    public SceneObject?[]? m_vGameObjs;

    /// <summary>
    /// 3, 2, 1 and the start. Each one's timer shows the next, and the last calls <see cref="OnStart"/>.
    /// </summary>
    [Needed]
    public SceneObject[] m_vCountDowns = [];

    public TouchArea? m_vStartCollider,
        m_vButtonCollider;
    public Label? m_vTimer,
        m_vMaxLabel,
        m_vClearCount,
        m_vGradeLabel;

    /// <summary>The picture on the touch button.</summary>
    public Sprite? m_vTouchICON;

    /// <summary>Tells of a lull.</summary>
    [Needed]
    public SceneObject m_vPauseTime = null!;

    [Needed]
    public KQ_TimerCtrl m_vPauseTimer = null!;

    private readonly List<KQ_MiniGameItemCtrl> m_vItemCtrls = [];
    private readonly List<int> m_iIndexs = [];
    private readonly Dictionary<KQ_PlayIconType, List<KQ_MiniGameIconData>> m_dicPlayIcon = [];
    private KQ_MiniGameLevelType m_eMiniGameType = KQ_MiniGameLevelType.easy;
    private KQ_MercenaryData m_vMercenaryData = new();
    private KQ_MiniGameData m_vCurrentGradeData = new();
    private List<KQ_MiniGameIconData> m_vNextIconList = [];
    private int m_iNextIndex = -1;
    private int m_iShownSeconds = -1;
    private float m_fSwponTime,
        m_fPauseTime,
        m_fCoolTime;
    private bool m_bGameClear;
    private Coroutine? m_vCurrentRoutine;

    public enum KQ_ObjectType
    {
        btn_stop,
        btn_go,
        start_arrow_icon,
        touch_btn_effect,
        bg_count,
        cleared,
    }

    public enum KQ_PlayIconType
    {
        Bonus,
        Empty,
        Normal,
        Pause,
        count,
    }

    public float a_vCurrentSpeedRate => m_vCurrentGradeData.a_fSpeedRate;

    public IReadOnlyList<KQ_MiniGameItemCtrl> a_vItemCtrls => m_vItemCtrls;

    public bool a_bIsPlaying => m_vCurrentRoutine != null;

    /// <summary>A target has appeared on this screen.</summary>
    public bool a_bHasPlayed => m_iNextIndex >= 0;

    private static int ClearCount => KQ_ResMGR.a_inst.a_iMiniGameClearCount[Account.a_btSlotIndex];

    public static string? GetTitleKey(KQ_MiniGameLevelType eGrade) =>
        eGrade switch
        {
            KQ_MiniGameLevelType.easy => "text_key_ui_mercenary_training_title_01",
            KQ_MiniGameLevelType.normal => "text_key_ui_mercenary_training_title_02",
            KQ_MiniGameLevelType.hard => "text_key_ui_mercenary_training_title_03",
            _ => null,
        };

    public static string PlayTimeText(float fSeconds)
    {
        var vTime = TimeSpan.FromSeconds((int)fSeconds);
        var strHours = Localization.Format("text_key_hours", (int)vTime.TotalHours);
        var strMinutes = Localization.Format("text_key_minutes", vTime.Minutes);
        var strSeconds = Localization.Format("text_key_seconds", vTime.Seconds);
        return vTime.TotalHours >= 1 ? $"{strHours} {strMinutes} {strSeconds}"
            : vTime.Minutes > 0 ? $"{strMinutes} {strSeconds}"
            : strSeconds;
    }

    /// <summary>A draw that equals a weight still picks that entry; one beyond all picks the last.</summary>
    public static int Draw(IReadOnlyList<float> fWeights)
    {
        float fDraw = KQ_Util.Random(0, (int)fWeights.Sum());
        var iEntry = 0;
        for (; iEntry < fWeights.Count - 1 && fDraw > fWeights[iEntry]; iEntry++)
            fDraw -= fWeights[iEntry];

        return iEntry;
    }

    public static float DrawTime(KQ_MiniGameIconData vRow) =>
        KQ_Util.Random((int)(vRow.a_fMinTime * 100), (int)(vRow.a_fMaxTime * 100)) / 100f;

    public void ResetCTRL()
    {
        if (Account.GetCharacterDB()?.a_vMercenaryData is not { } vRecord)
        {
            Leave();
            return;
        }

        // Only one hero's training can wait to be saved.
        if (Account.Trainee != Account.GetCharacterDB())
            Account.SaveMiniGameIfPlayed();

        m_vMercenaryData = vRecord;
        if (!InitGrade())
            return;

        InitPlayerMiniGameData();
        SetStopAndGo(false);
        LoadMiniGameItem();
        ResetPlayIcon();
        ResetEffectIcon();
        ResetComboRate(1);
    }

    public void DoGO()
    {
        if (m_bGameClear || a_bIsPlaying)
            return;

        m_vStartCollider.OrNull()?.Enabled = false;
        m_vCountDowns.ShowOnly(0);
        Show(KQ_ObjectType.bg_count, true);
    }

    public void OnStart()
    {
        Show(KQ_ObjectType.bg_count, false);
        SetStopAndGo(true);
        m_vButtonCollider.OrNull()?.Enabled = true;
        m_vCurrentRoutine ??= Start(OnPlayGame());
        Client.Current.WorkBeforeQuit = Account.SaveMiniGameBeforeQuit;
        m_vItemCtrls.ForEach(vLane => vLane.OnGo());
    }

    /// <summary>The lanes freeze as they are. A cleared game stays cleared, whoever stops it.</summary>
    public virtual void DoStop(bool bClear)
    {
        Show(KQ_ObjectType.bg_count, false);
        m_vCountDowns.ShowOnly(-1);
        m_vCurrentRoutine?.Stop();
        m_vCurrentRoutine = null;
        m_vItemCtrls.ForEach(vLane => vLane.OnStop());
        m_vButtonCollider.OrNull()?.Enabled = false;
        if (bClear || m_bGameClear)
            return;

        SetStopAndGo(false);
        m_vStartCollider.OrNull()?.Enabled = true;
    }

    public void GameClear()
    {
        m_bGameClear = true;
        DoStop(true);
        ClearAction();
    }

    public void StartPause()
    {
        m_vPauseTimer.Enabled = false;
        m_vPauseTime.SetActive(m_fPauseTime != 0);
    }

    /// <summary>False when the clear popup has not taken over.</summary>
    public bool RewardPopup()
    {
        if (
            CurrentScreen is not KQ_SquareUI vTown
            || vTown.AddPopup<KQ_MiniGameClearPopupCtrl>(KQ_Constant.m_strMiniGameClearPopupUI).OrNull()
                is not { } vPopup
        )
        {
            return false;
        }

        var bTaken = vPopup.ResetCTRL(
            m_eMiniGameType,
            m_vMercenaryData.a_iMiniGameScore,
            m_vMercenaryData.a_fMiniGamePlayTime
        );
        if (bTaken)
            Leave();
        else
            vTown.DestroyUI(vPopup.Owner);

        return bTaken;
    }

    public void DoClose()
    {
        DoStop(true);
        Account.SaveMiniGameIfPlayed();
        Leave();
    }

    protected override void OnMinimise(bool bMinimised)
    {
        base.OnMinimise(bMinimised);
        if (bMinimised)
            DoStop(false);
    }

    /// <summary>The town brings its buttons back only once it has forgotten this screen.</summary>
    private void Leave()
    {
        var vScreen = CurrentScreen;
        vScreen?.a_vMiniGameCtrl = null;
        vScreen?.DestroyUI(Owner);
        (vScreen as KQ_SquareUI)?.CloseMiniGame();
    }

    /// <summary>False when the screen has gone instead.</summary>
    private bool InitGrade()
    {
        if (KQ_MiniGameData.GradeAfter(ClearCount) is not { } vGrade)
        {
            DoClose();
            return false;
        }

        (m_vCurrentGradeData, m_eMiniGameType) = (vGrade, (KQ_MiniGameLevelType)vGrade.a_iID);
        if (m_vMercenaryData.a_iMiniGameScore >= vGrade.a_iClearScore && RewardPopup())
            return false;

        ResetFormatKEY(m_vGradeLabel, GetTitleKey(m_eMiniGameType));
        ResetFormatKEY(
            m_vMaxLabel,
            "text_key_ui_max_point",
            new LocalizedText("text_key_ui_format_wealth", vGrade.a_iClearScore)
        );
        m_fSwponTime = vGrade.a_fSpawn - vGrade.a_fSpawn * vGrade.a_fSpawnRate;
        return true;
    }

    private SceneObject? GetObjects(KQ_ObjectType eType) => m_vGameObjs.At((int)eType).OrNull();

    private void Show(KQ_ObjectType eType, bool bShown) => GetObjects(eType)?.SetActive(bShown);

    private void SetStopAndGo(bool bStarted)
    {
        Show(KQ_ObjectType.btn_go, !bStarted);
        Show(KQ_ObjectType.start_arrow_icon, !bStarted);
        Show(KQ_ObjectType.btn_stop, bStarted);
        Show(KQ_ObjectType.touch_btn_effect, bStarted);
    }

    private void LoadMiniGameItem()
    {
        while (
            m_vItemCtrls.Count < m_iMiniItemIconCount
            && CurrentScreen
                ?.AddItem<KQ_MiniGameItemCtrl>(KQ_Constant.m_strMiniGameItemUI, m_vGameItemRoot.Owner)
                .OrNull()
                is { } vLane
        )
        {
            vLane.InitCTRL(this, m_vItemCtrls.Count);
            m_iIndexs.Add(vLane.a_iIndex);
            m_vItemCtrls.Add(vLane);
        }
    }

    private void ResetPlayIcon()
    {
        var btSlot = Account.a_btSlotIndex;
        m_vTouchICON.OrNull()?.SpriteName = m_strWeaponKEYs[btSlot];
        KQ_ItemIconType[] eKinds =
        [
            KQ_ItemIconType.bonus,
            KQ_ItemIconType.Empty,
            KQ_ItemIconType.normal_buster + btSlot,
            KQ_ItemIconType.Pause,
        ];
        foreach (var (iPlay, eKind) in eKinds.Index())
            m_dicPlayIcon[(KQ_PlayIconType)iPlay] = KQ_MiniGameIconData.a_dicIconDATA.GetValueOrDefault(eKind) ?? [];
    }

    private IEnumerator OnPlayGame()
    {
        while (true)
        {
            yield return null;
            m_fCoolTime += Time.Delta;
            m_vMercenaryData.a_fMiniGamePlayTime += Time.Delta;
            Timer();
            PauseCheck();
            if (m_fCoolTime < m_fSwponTime + m_fPauseTime)
                continue;

            // What a frame has overshot counts towards the next target, or the beat would depend on the frame rate.
            m_fCoolTime = Math.Min(m_fCoolTime - (m_fSwponTime + m_fPauseTime), m_fSwponTime / 2);
            if (m_iIndexs.Count > 0)
                Spawn();
        }
    }

    private void Spawn()
    {
        if (NextItem())
        {
            m_vItemCtrls[m_iNextIndex].ResetCTRL(m_vNextIconList);
            m_fPauseTime = 0;
            m_vPauseTime.SetActive(false);
            KQ_ResMGR.a_inst.a_bMainGame = true;
        }
        else if (m_vNextIconList is [var vLull, ..])
        {
            m_fPauseTime = DrawTime(vLull) - m_fSwponTime;
            PauseCheck();
        }
    }

    private bool NextItem()
    {
        var eKind = ResetIconType();
        m_vNextIconList = m_dicPlayIcon[eKind];
        if (eKind == KQ_PlayIconType.Pause || m_vNextIconList.Count == 0)
            return false;

        ItemIndexShuffle();
        m_iNextIndex = m_iIndexs[0];
        m_iIndexs.RemoveAt(0);
        return true;
    }

    private KQ_PlayIconType ResetIconType()
    {
        var vGrade = m_vCurrentGradeData;
        return (KQ_PlayIconType)Draw([
            vGrade.a_fBonusRate,
            vGrade.a_fEmptyRate,
            vGrade.a_fNormalRate,
            vGrade.a_fPauseRate,
        ]);
    }

    private void ItemIndexShuffle()
    {
        for (var i = 0; i < m_iIndexs.Count; i++)
        {
            var iOther = KQ_Util.Random(0, m_iIndexs.Count);
            (m_iIndexs[i], m_iIndexs[iOther]) = (m_iIndexs[iOther], m_iIndexs[i]);
        }
    }

    private void PauseCheck()
    {
        if (!m_vPauseTime.Active && m_fPauseTime != 0 && m_iIndexs.Count == m_vItemCtrls.Count)
            m_vPauseTimer.Enabled = true;
    }

    private void Timer()
    {
        if (m_iShownSeconds == (int)m_vMercenaryData.a_fMiniGamePlayTime)
            return;

        m_iShownSeconds = (int)m_vMercenaryData.a_fMiniGamePlayTime;
        ResetFormatKEY(m_vTimer, m_strValueKEY, PlayTimeText(m_iShownSeconds));
    }
}
