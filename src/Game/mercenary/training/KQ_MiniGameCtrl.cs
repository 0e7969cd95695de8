namespace Orvane.Game;

/// <summary>
/// The mercenary training, a minigame in the town. Targets appear in five lanes, each with a ring that grows. The
/// player touches a lane when its ring has reached the size of the goal.
/// </summary>
public partial class KQ_MiniGameCtrl : KQ_SimpleComp
{
    /// <summary>Number of lanes.</summary>
    public const int m_iMiniItemIconCount = 5;

    /// <summary>Pictures on the touch button, by class.</summary>
    [AssetName(typeof(Drawing))]
    private static readonly string[] m_strWeaponKEYs =
    [
        "btn_attack_warrior",
        "btn_attack_Assasin",
        "btn_attack_Wizard",
    ];

    /// <summary>Parent of the lanes.</summary>
    [Needed]
    public Grid m_vGameItemRoot = null!;

    /// <summary>Parts of the layout, by <see cref="KQ_ObjectType"/>.</summary>
    public SceneObject?[]? m_vGameObjs;

    /// <summary>
    /// The countdown: 3, 2, 1 and "start". The timer of each shows the next, and the last timer calls
    /// <see cref="OnStart"/>.
    /// </summary>
    [Needed]
    public SceneObject[] m_vCountDowns = [];

    public TouchArea? m_vStartCollider,
        m_vButtonCollider;
    public Label? m_vTimer,
        m_vMaxLabel,
        m_vClearCount,
        m_vGradeLabel;

    /// <summary>Picture on the touch button.</summary>
    public Sprite? m_vTouchICON;

    /// <summary>Text that announces a break without targets.</summary>
    [Needed]
    public SceneObject m_vPauseTime = null!;

    /// <summary>Waits a moment before the text about a break is shown.</summary>
    [Needed]
    public KQ_TimerCtrl m_vPauseTimer = null!;

    private readonly List<KQ_MiniGameItemCtrl> m_vItemCtrls = [];

    /// <summary>Indices of the empty lanes.</summary>
    private readonly List<int> m_iIndexs = [];

    /// <summary>The targets that can appear for the hero's class, by kind.</summary>
    private readonly Dictionary<KQ_PlayIconType, List<KQ_MiniGameIconData>> m_dicPlayIcon = [];
    private KQ_MiniGameLevelType m_eMiniGameType = KQ_MiniGameLevelType.easy;
    private KQ_MercenaryData m_vMercenaryData = new();
    private KQ_MiniGameData m_vCurrentGradeData = new();
    private List<KQ_MiniGameIconData> m_vNextIconList = [];

    /// <summary>Lane of the last target, or -1 before the first.</summary>
    private int m_iNextIndex = -1;
    private int m_iShownSeconds = -1;

    /// <summary>Seconds between two targets.</summary>
    private float m_fSwponTime;

    /// <summary>Length of the current break in seconds, in addition to the normal time between two targets.</summary>
    private float m_fPauseTime;

    /// <summary>Seconds since the last target appeared.</summary>
    private float m_fCoolTime;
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

    /// <summary>What can come next: a bonus, a decoy that must not be touched, a normal target or a break.</summary>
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

    /// <summary>True if a target has appeared since the training was opened.</summary>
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

    /// <summary>Returns a duration as text. Hours and minutes are left out while they are 0.</summary>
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

    /// <summary>Draws one of several entries at random and returns its index.</summary>
    /// <param name="fWeights">How likely each entry is, compared with the others.</param>
    public static int DrawIndex(IReadOnlyList<float> fWeights)
    {
        float fDraw = KQ_Util.Random(0, (int)fWeights.Sum());
        for (int i = 0; i < fWeights.Count; i++)
        {
            // With the weights 2 and 3, the draw is 0 to 4, and the first entry gets 0, 1 and 2. This extra chance is
            // intended: it makes bonus targets a little more frequent.
            if (fDraw <= fWeights[i])
                return i;

            fDraw -= fWeights[i];
        }

        return Math.Max(0, fWeights.Count - 1);
    }

    /// <summary>Returns a random number of seconds between the minimum and maximum of a target.</summary>
    public static float RandomSeconds(KQ_MiniGameIconData vRow) =>
        KQ_Util.Random((int)(vRow.a_fMinTime * 100), (int)(vRow.a_fMaxTime * 100)) / 100f;

    /// <summary>
    /// Prepares the training with the hero's saved score. If that score already clears the current grade, the popup
    /// with the reward opens instead.
    /// </summary>
    public void ResetCTRL()
    {
        var vRecord = Account.GetCharacterDB()?.a_vMercenaryData;
        if (vRecord == null)
        {
            Leave();
            return;
        }

        // The game keeps only one hero's unsaved training, so save that of another hero now.
        if (Account.Trainee != Account.GetCharacterDB())
            Account.SaveMiniGameIfPlayed();

        m_vMercenaryData = vRecord;
        if (!InitGrade())
            return;

        InitPlayerMiniGameData();
        SetStopAndGo(bStarted: false);
        LoadMiniGameItem();
        ResetPlayIcon();
        ResetEffectIcon();
        ResetComboRate(1);
    }

    /// <summary>Starts the countdown.</summary>
    public void DoGO()
    {
        if (m_bGameClear || a_bIsPlaying)
            return;

        m_vStartCollider.OrNull()?.Enabled = false;
        m_vCountDowns.ShowOnly(0);
        ShowPart(KQ_ObjectType.bg_count, true);
    }

    /// <summary>Starts or continues the training after the countdown.</summary>
    public void OnStart()
    {
        ShowPart(KQ_ObjectType.bg_count, false);
        SetStopAndGo(bStarted: true);
        m_vButtonCollider.OrNull()?.Enabled = true;
        m_vCurrentRoutine ??= Start(OnPlayGame());
        Client.Current.WorkBeforeQuit = Account.SaveMiniGameBeforeQuit;
        m_vItemCtrls.ForEach(vLane => vLane.OnGo());
    }

    /// <summary>
    /// Stops the training. The targets stay as they are until it continues. A cleared training cannot continue.
    /// </summary>
    /// <param name="bClear">Whether the training ends, so that the start button stays hidden.</param>
    public virtual void DoStop(bool bClear)
    {
        ShowPart(KQ_ObjectType.bg_count, false);
        m_vCountDowns.HideAll();
        m_vCurrentRoutine?.Stop();
        m_vCurrentRoutine = null;
        m_vItemCtrls.ForEach(vLane => vLane.OnStop());

        // This is the button that touches the targets.
        m_vButtonCollider.OrNull()?.Enabled = false;
        if (bClear || m_bGameClear)
            return;

        SetStopAndGo(bStarted: false);
        m_vStartCollider.OrNull()?.Enabled = true;
    }

    public void GameClear()
    {
        m_bGameClear = true;
        DoStop(bClear: true);
        ClearAction();
    }

    /// <summary>Shows the text about a break, unless the break has ended in the meantime.</summary>
    public void StartPause()
    {
        m_vPauseTimer.Enabled = false;
        m_vPauseTime.SetActive(m_fPauseTime != 0);
    }

    /// <summary>
    /// Opens the popup with the reward and closes the training. Returns false if the popup cannot be shown.
    /// </summary>
    public bool RewardPopup()
    {
        var vTown = CurrentScreen as KQ_SquareUI;
        var vPopup = vTown?.AddPopup<KQ_MiniGameClearPopupCtrl>(KQ_Constant.m_strMiniGameClearPopupUI).OrNull();
        if (vTown == null || vPopup == null)
            return false;

        bool bIsShown = vPopup.ResetCTRL(
            m_eMiniGameType,
            m_vMercenaryData.a_iMiniGameScore,
            m_vMercenaryData.a_fMiniGamePlayTime
        );
        if (bIsShown)
            Leave();
        else
            vTown.DestroyUI(vPopup.Owner);

        return bIsShown;
    }

    /// <summary>Ends the training, saves the result and returns to the town.</summary>
    public void DoClose()
    {
        DoStop(bClear: true);
        Account.SaveMiniGameIfPlayed();
        Leave();
    }

    protected override void OnMinimise(bool bMinimised)
    {
        base.OnMinimise(bMinimised);
        if (bMinimised)
            DoStop(bClear: false);
    }

    /// <summary>Closes this popup and shows the buttons of the town again.</summary>
    private void Leave()
    {
        var vScreen = CurrentScreen;

        // CloseMiniGame does nothing while the screen still has a reference to this popup.
        vScreen?.a_vMiniGameCtrl = null;
        vScreen?.DestroyUI(Owner);
        (vScreen as KQ_SquareUI)?.CloseMiniGame();
    }

    /// <summary>
    /// Selects the grade that the hero has unlocked. Returns false if the training has closed instead: without a grade,
    /// or to show the reward of a grade that is already cleared.
    /// </summary>
    private bool InitGrade()
    {
        var vGrade = KQ_MiniGameData.GradeAfter(ClearCount);
        if (vGrade == null)
        {
            DoClose();
            return false;
        }

        m_vCurrentGradeData = vGrade;
        m_eMiniGameType = (KQ_MiniGameLevelType)vGrade.a_iID;
        bool bIsCleared = m_vMercenaryData.a_iMiniGameScore >= vGrade.a_iClearScore;
        if (bIsCleared && RewardPopup())
            return false;

        // This is the time between two targets, in seconds. It is shorter in higher grades.
        m_fSwponTime = vGrade.a_fSpawn - vGrade.a_fSpawn * vGrade.a_fSpawnRate;
        ShowGrade(vGrade);
        return true;
    }

    private void ShowGrade(KQ_MiniGameData vGrade)
    {
        ResetFormatKEY(m_vGradeLabel, GetTitleKey(m_eMiniGameType));
        ResetFormatKEY(
            m_vMaxLabel,
            "text_key_ui_max_point",
            new LocalizedText("text_key_ui_format_wealth", vGrade.a_iClearScore)
        );
    }

    private SceneObject? GetObjects(KQ_ObjectType eType) => m_vGameObjs.At((int)eType).OrNull();

    private void ShowPart(KQ_ObjectType eType, bool bShown) => GetObjects(eType)?.SetActive(bShown);

    /// <summary>Shows the stop button while the training runs, and otherwise the start button.</summary>
    private void SetStopAndGo(bool bStarted)
    {
        ShowPart(KQ_ObjectType.btn_go, !bStarted);
        ShowPart(KQ_ObjectType.start_arrow_icon, !bStarted);
        ShowPart(KQ_ObjectType.btn_stop, bStarted);
        ShowPart(KQ_ObjectType.touch_btn_effect, bStarted);
    }

    /// <summary>Creates the lanes in which targets appear. All of them are empty at first.</summary>
    private void LoadMiniGameItem()
    {
        while (m_vItemCtrls.Count < m_iMiniItemIconCount)
        {
            var vLane = CurrentScreen
                ?.AddItem<KQ_MiniGameItemCtrl>(KQ_Constant.m_strMiniGameItemUI, m_vGameItemRoot.Owner)
                .OrNull();
            if (vLane == null)
                return;

            vLane.InitCTRL(this, m_vItemCtrls.Count);
            m_vItemCtrls.Add(vLane);

            // m_iIndexs lists the empty lanes.
            m_iIndexs.Add(vLane.a_iIndex);
        }
    }

    /// <summary>Shows the weapon of the hero's class, and selects the targets for this class.</summary>
    private void ResetPlayIcon()
    {
        byte btSlot = Account.a_btSlotIndex;
        m_vTouchICON.OrNull()?.SpriteName = m_strWeaponKEYs[btSlot];

        var eNormalTarget = KQ_ItemIconType.normal_buster + btSlot;
        m_dicPlayIcon[KQ_PlayIconType.Bonus] = FindTargets(KQ_ItemIconType.bonus);
        m_dicPlayIcon[KQ_PlayIconType.Empty] = FindTargets(KQ_ItemIconType.Empty);
        m_dicPlayIcon[KQ_PlayIconType.Normal] = FindTargets(eNormalTarget);
        m_dicPlayIcon[KQ_PlayIconType.Pause] = FindTargets(KQ_ItemIconType.Pause);
    }

    private static List<KQ_MiniGameIconData> FindTargets(KQ_ItemIconType eKind) =>
        KQ_MiniGameIconData.a_dicIconDATA.GetValueOrDefault(eKind) ?? [];

    /// <summary>Counts the play time and lets targets appear, as long as the training runs.</summary>
    private IEnumerator OnPlayGame()
    {
        while (true)
        {
            yield return null;
            m_fCoolTime += Time.Delta;
            m_vMercenaryData.a_fMiniGamePlayTime += Time.Delta;
            Timer();
            PauseCheck();

            // m_fCoolTime is the time since the last target. During a break of the training, m_fPauseTime makes the
            // next target come later.
            float fInterval = m_fSwponTime + m_fPauseTime;
            if (m_fCoolTime < fInterval)
                continue;

            // The time above the interval counts for the next target. Otherwise targets would appear more slowly at a
            // low frame rate. The limit keeps many targets from appearing at once after a very long frame.
            m_fCoolTime = Math.Min(m_fCoolTime - fInterval, m_fSwponTime / 2);
            bool bHasEmptyLane = m_iIndexs.Count > 0;
            if (bHasEmptyLane)
                Spawn();
        }
    }

    /// <summary>Lets the next target appear in an empty lane, or begins a break.</summary>
    private void Spawn()
    {
        bool bIsTarget = NextItem();
        if (bIsTarget)
            ShowNextTarget();
        else
            BeginBreak();
    }

    private void ShowNextTarget()
    {
        m_vItemCtrls[m_iNextIndex].ResetCTRL(m_vNextIconList);
        m_fPauseTime = 0;
        m_vPauseTime.SetActive(false);

        // In spite of its name, this flag says that the training has a result to save.
        KQ_ResMGR.a_inst.a_bMainGame = true;
    }

    private void BeginBreak()
    {
        var vBreak = m_vNextIconList.FirstOrDefault();
        if (vBreak == null)
            return;

        // The break is added to the normal time between two targets.
        m_fPauseTime = RandomSeconds(vBreak) - m_fSwponTime;
        PauseCheck();
    }

    /// <summary>
    /// Draws what comes next, and the empty lane in which it appears. Returns false if it is a break and needs no lane.
    /// </summary>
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

    /// <summary>Draws the kind of the next target by the chances of the current grade.</summary>
    private KQ_PlayIconType ResetIconType()
    {
        var vGrade = m_vCurrentGradeData;
        return (KQ_PlayIconType)DrawIndex([
            vGrade.a_fBonusRate,
            vGrade.a_fEmptyRate,
            vGrade.a_fNormalRate,
            vGrade.a_fPauseRate,
        ]);
    }

    /// <summary>Shuffles the empty lanes.</summary>
    private void ItemIndexShuffle()
    {
        for (var i = 0; i < m_iIndexs.Count; i++)
        {
            var iOther = KQ_Util.Random(0, m_iIndexs.Count);
            (m_iIndexs[i], m_iIndexs[iOther]) = (m_iIndexs[iOther], m_iIndexs[i]);
        }
    }

    /// <summary>Announces a break as soon as all lanes are empty.</summary>
    private void PauseCheck()
    {
        bool bIsBreak = m_fPauseTime != 0;
        bool bAllLanesEmpty = m_iIndexs.Count == m_vItemCtrls.Count;
        if (bIsBreak && bAllLanesEmpty && !m_vPauseTime.Active)
            m_vPauseTimer.Enabled = true;
    }

    /// <summary>Shows the play time when it has reached the next second.</summary>
    private void Timer()
    {
        if (m_iShownSeconds == (int)m_vMercenaryData.a_fMiniGamePlayTime)
            return;

        m_iShownSeconds = (int)m_vMercenaryData.a_fMiniGamePlayTime;
        ResetFormatKEY(m_vTimer, PlainValueKey, PlayTimeText(m_iShownSeconds));
    }
}
