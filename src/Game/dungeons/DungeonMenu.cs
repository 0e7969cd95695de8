namespace Orvane.Game;

/// <summary>What the keepers' menus of the dungeons share: their lines, the ratings, the help page and one start at a time.</summary>
public abstract class DungeonMenu : KQ_SimpleComp, ILiveView
{
    [TextKey] protected const string CancelKey = "text_key_ui_cancel";
    [TextKey] protected const string NeedKeyKey = "text_key_ui_warning_need_key";
    [TextKey] protected const string AmountKey = "text_key_ui_format_magnification_val";

    /// <summary>Loads the stage once its start has been granted.</summary>
    [Needed] public KQ_StageCtrl m_vStageCtrl = null!;
    [Needed] public KeeperTalk m_vTalk = null!;
    [Needed] public Label m_vMyGrade = null!;
    public Label? m_vStageGrade;
    /// <summary>Shown while the hero is below the stage's rating.</summary>
    public SceneObject? m_vRatingWarning;
    public KQ_HottimeCtrl? m_vHottimeCtrl;

    /// <summary>The one dialog that the menu owns at a time.</summary>
    protected SceneObject? m_vRequestMsgUI;

    protected Callback? m_vCloseFunc;

    private Routine? m_vStart;

    protected static KQ_CharacterDB? Hero => Account.GetCharacterDB();

    protected static bool IsTutorialRunning => KQ_TutorialMGR.a_inst.a_vTutorialCTRL != null;

    /// <summary>The key of the address of its help page, if it has one.</summary>
    protected virtual string InfoKey => "";

    /// <summary>What the first visit shows of the place.</summary>
    protected virtual string InfoPicture => "";

    public static bool IsOpen(KQ_StageData vStage) => vStage.a_vRequired == null || Hero?.HasCleared(vStage.a_vRequired) == true;

    public static void ShowRating(Label? vLabel, KQ_CoreLevelData? vRating)
    {
        if (vRating != null)
        {
            vLabel.OrNone()?.SetFormat(
                "text_key_format_rating_level_incolor", KQ_ResMGR.GetRatingColorHex((KQ_ItemGradeType)vRating.a_iRatingCode),
                new LocalText(vRating.a_strRatingKEY), vRating.a_iRatingLevel);
        }
    }

    /// <summary>As the stage would revise it. The record is left as it was.</summary>
    public static KQ_CoreLevelData? RatingOn(KQ_StageData? vStage, KQ_CharacterDB vRecord)
    {
        if (vStage is not { a_iLevelREV: > 0 })
            return vRecord.a_vAverageRating;
        vRecord.a_iRevCoreLevel = vStage.a_iLevelREV;
        vRecord.UpdateSTATs();
        var vRating = vRecord.a_vAverageRating;
        vRecord.a_iRevCoreLevel = 0;
        vRecord.UpdateSTATs();
        return vRating;
    }

    protected static List<KQ_StageData> StagesOf(KQ_StageType eType) =>
        [.. KQ_GlobalChartMGR.a_inst.GetRows<KQ_StageData>(KQ_ChartType.Stage).Where(vStage => vStage.a_eType == eType)];

    protected static List<KQ_ShopData> OffersOf(KQ_ShopTabType eTab) =>
        KQ_ShopMGR.a_inst.a_dicShop.GetValueOrDefault(eTab)?.ConvertAll(vEntry => vEntry.a_vShopData) ?? [];

    public virtual void Watch(ref Reading reading)
    {
        reading.Wealth();
        reading.Hero();
        reading.Hours();
    }

    /// <summary>Shows the chosen stage anew.</summary>
    public abstract void Redraw();

    protected override void OnCreate()
    {
        base.OnCreate();
        if (m_vHottimeCtrl.Exists())
            Screen?.AddHotTimeCtrl(m_vHottimeCtrl);
    }

    protected void OpenInfo() => Screen?.OpenURL(Localization.Get(InfoKey), null);

    protected void ExplainOnce(KQ_ExplanatinTYPE eKind, bool bSeen, Action<KQ_ResMGR> markSeen)
    {
        if (bSeen || IsTutorialRunning)
            return;
        Screen?.Introduce(Localization.Get(InfoKey), InfoPicture);
        markSeen(KQ_ResMGR.a_inst);
        KQ_ResMGR.a_inst.SaveCheckExplanation(eKind);
    }

    protected void ShowRatings(KQ_StageData? vStage)
    {
        if (MyPlayerGradeSetting(vStage)?.a_iRatingCodeAndLevel < StageGradeSetting(vStage)?.a_iRatingCodeAndLevel)
            RatingWarningTweenPLAY();
        else
            RatingWarningTweenSTOP();
    }

    /// <summary>What <see cref="Enter"/> would take.</summary>
    protected static void ShowPrice(PriceButton vButton, KQ_StageData vStage)
    {
        vButton.m_eResource = StageMode.Of(vStage).Price;
        vButton.Show(StageMode.Of(vStage).PriceOf(vStage));
    }

    protected void RatingWarningTweenPLAY() => m_vRatingWarning.OrNone()?.SetActive(true);

    protected void RatingWarningTweenSTOP() => m_vRatingWarning.OrNone()?.SetActive(false);

    protected void Tell(string strText) => m_vRequestMsgUI = Screen?.Tell(strText);

    protected void Ask(string strText, Callback? onAgree) => m_vRequestMsgUI = Screen?.AskToConfirm(strText, onAgree);

    /// <summary>If the stage is not open, the player has been told why.</summary>
    protected bool IsRequiredStageClear(KQ_StageData vStage) =>
        Screen?.GetClearStage(vStage.a_iID, vBox => m_vRequestMsgUI = vBox) == true;

    /// <summary>Closing takes an open message first; true when there was one.</summary>
    protected bool CloseMessage()
    {
        var vBox = m_vRequestMsgUI.OrNone();
        var bOpen = vBox is { IsDoomed: false };
        m_vRequestMsgUI = null;
        Screen?.DestroyUI(vBox);
        return bOpen;
    }

    protected void Close()
    {
        if (CloseMessage())
            return;

        ExecDelegate(m_vCloseFunc);
        Owner.SetActive(false);
    }

    public void OnLoadScene() => m_vStageCtrl.LoadScene();

    /// <summary>Pays for a run and leads into it, or says what is lacking.</summary>
    /// <param name="iRate">How many times the reward, or which of several.</param>
    /// <param name="strOnStarted">The menu's operation that leads there.</param>
    protected void Enter(KQ_StageData vStage, int iRate = 1, string strOnStarted = nameof(OnLoadScene))
    {
        if (Account.CanPay(vStage))
            StartOnce(vStage, Account.DoAPI_PVE_STAGE_START(vStage.a_iID, KQ_ShopGoodsType.item, iRate, false, new(this, strOnStarted)));
        else
            Tell(Localization.Get(StageMode.Of(vStage).ShortKey));
    }

    /// <summary>A second start would spend a second key.</summary>
    protected void StartOnce(KQ_StageData vStage, IEnumerator vCall)
    {
        if (m_vStart is { IsDone: false } || KQ_ResMGR.a_inst.a_bIsSwitching)
            return;
        m_vStageCtrl.a_iStageID = vStage.a_iID;
        m_vStart = Screen?.StartLocked(vCall);
    }

    private KQ_CoreLevelData? MyPlayerGradeSetting(KQ_StageData? vStage)
    {
        var vOwn = Hero is { } vHero ? RatingOn(vStage, vHero) : null;
        ShowRating(m_vMyGrade, vOwn);
        return vOwn;
    }

    /// <summary>A dash until a stage is chosen.</summary>
    private KQ_CoreLevelData? StageGradeSetting(KQ_StageData? vStage)
    {
        var vWanted = vStage == null ? null : KQ_CoreLevelData.GetCoreLevelData(vStage.a_iCoreLevel);
        m_vStageGrade.OrNone()?.Text = Words.None;
        ShowRating(m_vStageGrade, vWanted);
        return vWanted;
    }
}

/// <summary>What a keeper says, a line with each tap.</summary>
public class KeeperTalk : KQ_SimpleComp
{
    [TextKey] public string[] m_strKEYs = [];
    [Needed] public Label m_vLine = null!;
    /// <summary>Shown while more follows.</summary>
    [Needed] public SceneObject m_vCursor = null!;

    private string[] m_strLines = [];
    private int m_iLine;

    /// <param name="strLines">In place of his usual ones.</param>
    public void Begin(string[]? strLines = null)
    {
        (m_strLines, m_iLine) = (strLines ?? m_strKEYs, -1);
        Next();
    }

    public void Next()
    {
        m_iLine = Math.Min(m_iLine + 1, m_strLines.Length - 1);
        ResetFormatKEY(m_vLine, m_strLines.ElementAtOrDefault(m_iLine));
        m_vCursor.SetActive(m_iLine < m_strLines.Length - 1);
    }
}
