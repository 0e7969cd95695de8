namespace Orvane.Game;

/// <summary>
/// Base class of the menus from which the player enters a dungeon, the arena or the battlefield. It shows the NPC's
/// dialogue, the ratings and the help page, and sends the request that starts a run.
/// </summary>
public abstract class DungeonMenu : KQ_SimpleComp, ILiveView
{
    /// <summary>Text key of the format that shows an amount as a plain number.</summary>
    [TextKey]
    protected const string AmountFormatKey = "text_key_ui_format_magnification_val";

    /// <summary>Loads the scene of the selected stage.</summary>
    [Needed]
    public KQ_StageCtrl m_vStageCtrl = null!;

    [Needed]
    public NpcDialogue m_vNpcDialogue = null!;

    /// <summary>Shows the hero's rating.</summary>
    [Needed]
    public Label m_vMyGrade = null!;

    /// <summary>Shows the rating that the selected stage recommends.</summary>
    public Label? m_vStageGrade;

    /// <summary>Shown while the hero's rating is lower than the recommended one.</summary>
    public SceneObject? m_vRatingWarning;

    /// <summary>Lists the running events that apply to this kind of stage.</summary>
    public KQ_HottimeCtrl? m_vHottimeCtrl;

    /// <summary>The last message box that this menu has opened.</summary>
    protected SceneObject? m_vRequestMsgUI;

    /// <summary>Runs when the menu closes.</summary>
    protected Callback? m_vCloseFunc;

    private Coroutine? m_vStartRequest;

    protected static KQ_CharacterDB? Hero => Account.GetCharacterDB();

    protected static bool IsTutorialRunning => KQ_TutorialMGR.a_inst.a_vTutorialCTRL != null;

    /// <summary>Text key of the help page's address. Empty if the menu has no help page.</summary>
    protected virtual string HelpUrlKey => "";

    /// <summary>Returns whether the hero has cleared the stage that this stage requires, if any.</summary>
    public static bool IsUnlocked(KQ_StageData vStage) =>
        vStage.a_vRequired == null || Hero?.HasCleared(vStage.a_vRequired) == true;

    /// <summary>Shows a rating in its colour. Without a rating, the label keeps its text.</summary>
    public static void ShowRating(Label? vLabel, KQ_CoreLevelData? vRating)
    {
        if (vRating == null)
            return;

        string strColour = KQ_ResMGR.GetRatingColorHex((KQ_ItemGradeType)vRating.a_iRatingCode);
        var vName = new LocalizedText(vRating.a_strRatingKEY);
        vLabel.OrNull()?.SetFormat("text_key_format_rating_level_incolor", strColour, vName, vRating.a_iRatingLevel);
    }

    /// <summary>
    /// Returns the rating that a hero has in a stage. Some stages replace the core level of every hero by their own.
    /// </summary>
    public static KQ_CoreLevelData? GetRatingInStage(KQ_StageData? vStage, KQ_CharacterDB? vHero)
    {
        if (vHero == null)
            return null;

        if (vStage == null || vStage.a_iLevelREV <= 0)
            return vHero.a_vAverageRating;

        // UpdateSTATs also computes the rating. So the hero gets the level of the stage for a moment. Outside stages,
        // a_iRevCoreLevel is always 0.
        vHero.a_iRevCoreLevel = vStage.a_iLevelREV;
        vHero.UpdateSTATs();
        var vRating = vHero.a_vAverageRating;

        vHero.a_iRevCoreLevel = 0;
        vHero.UpdateSTATs();
        return vRating;
    }

    protected static List<KQ_StageData> GetStages(KQ_StageType eType)
    {
        var vAllStages = KQ_GlobalChartMGR.a_inst.GetRows<KQ_StageData>(KQ_ChartType.Stage);
        return [.. vAllStages.Where(vStage => vStage.a_eType == eType)];
    }

    /// <summary>Returns the shop entries of a tab. The rewards and prices of dungeons are listed there too.</summary>
    protected static List<KQ_ShopData> GetShopEntries(KQ_ShopTabType eTab) =>
        KQ_ShopMGR.a_inst.a_dicShop.GetValueOrDefault(eTab)?.ConvertAll(vEntry => vEntry.a_vShopData) ?? [];

    public virtual void AddShownValues(ref StateHash hash)
    {
        hash.AddWealth();
        hash.AddHero();
        hash.AddOpenModes();

        // In its tutorial, a run may be free.
        hash.Add(IsTutorialRunning);
    }

    /// <summary>Shows the selected stage with the account's current values.</summary>
    public abstract void Redraw();

    protected override void OnCreate()
    {
        base.OnCreate();
        if (m_vHottimeCtrl.Exists())
            CurrentScreen?.AddHotTimeCtrl(m_vHottimeCtrl);
    }

    protected void OpenHelpPage() => CurrentScreen?.OpenURL(Localization.Get(HelpUrlKey), vOnClose: null);

    /// <summary>
    /// Opens the help page when the player first opens this menu. If a tutorial is running, the page waits for the next
    /// visit.
    /// </summary>
    /// <param name="bSeen">Whether the player has seen the help page before.</param>
    /// <param name="markSeen">Notes in the settings that the player has now seen the help page.</param>
    protected void ShowHelpOnFirstVisit(KQ_ExplanatinTYPE eKind, bool bSeen, Action<KQ_ResMGR> markSeen)
    {
        if (bSeen || IsTutorialRunning)
            return;

        OpenHelpPage();
        markSeen(KQ_ResMGR.a_inst);
        KQ_ResMGR.a_inst.SaveCheckExplanation(eKind);
    }

    /// <summary>Shows the ratings of the hero and of the stage, and a warning if the hero's is lower.</summary>
    protected void ShowHeroAndStageRating(KQ_StageData? vStage)
    {
        var vHeroRating = GetRatingInStage(vStage, Hero);
        var vStageRating = vStage == null ? null : KQ_CoreLevelData.GetCoreLevelData(vStage.a_iCoreLevel);

        // Despite their names, these two methods show the ratings.
        MyPlayerGradeSetting(vHeroRating);
        StageGradeSetting(vStageRating);

        bool bIsHeroTooWeak = vHeroRating?.a_iRatingCodeAndLevel < vStageRating?.a_iRatingCodeAndLevel;
        if (bIsHeroTooWeak)
            RatingWarningTweenPLAY();
        else
            RatingWarningTweenSTOP();
    }

    /// <summary>Shows on a button what <see cref="PayAndEnter"/> would charge for the stage.</summary>
    protected static void ShowEntryPrice(PriceButton vButton, KQ_StageData vStage)
    {
        var (eType, lAmount) = vStage.GetPrice();
        vButton.m_eResource = eType;
        vButton.Show(lAmount);
    }

    protected void RatingWarningTweenPLAY() => m_vRatingWarning.OrNull()?.SetActive(true);

    protected void RatingWarningTweenSTOP() => m_vRatingWarning.OrNull()?.SetActive(false);

    protected void ShowMessage(string strText) => m_vRequestMsgUI = CurrentScreen?.ShowMessage(strText);

    protected void AskToConfirm(string strQuestion, Callback? onYes) =>
        m_vRequestMsgUI = CurrentScreen?.AskToConfirm(strQuestion, onYes);

    /// <summary>Returns whether the stage is unlocked. If not, a message says which stage to clear first.</summary>
    protected bool IsRequiredStageClear(KQ_StageData vStage) =>
        CurrentScreen?.GetClearStage(vStage.a_iID, vBox => m_vRequestMsgUI = vBox) == true;

    /// <summary>Closes this menu's message box. Returns false if there was none.</summary>
    protected bool CloseMessage()
    {
        var vBox = m_vRequestMsgUI.OrNull();
        bool bWasOpen = vBox != null && !vBox.IsPendingDestroy;
        m_vRequestMsgUI = null;
        CurrentScreen?.DestroyUI(vBox);
        return bWasOpen;
    }

    /// <summary>Closes the open message box, or this menu if there is none.</summary>
    protected void Close()
    {
        bool bMessageClosed = CloseMessage();
        if (bMessageClosed)
            return;

        ExecDelegate(m_vCloseFunc);
        Owner.SetActive(false);
    }

    public void OnLoadScene() => m_vStageCtrl.LoadScene();

    /// <summary>Starts a run of the stage, or tells the player that they cannot pay for it.</summary>
    /// <param name="iRate">Multiplier of the reward. In a raid, the id of the chosen reward group.</param>
    /// <param name="strOnStarted">Operation of this menu that runs when the service has accepted the run.</param>
    protected void PayAndEnter(KQ_StageData vStage, int iRate = 1, string strOnStarted = nameof(OnLoadScene))
    {
        if (!Account.CanPay(vStage))
        {
            ShowMessage(Localization.Get("text_key_ui_warning_need_key"));
            return;
        }

        var onStarted = new Callback(this, strOnStarted);
        var vRequest = Account.DoAPI_PVE_STAGE_START(
            vStage.a_iID,
            KQ_ShopGoodsType.item,
            iRate,
            bTutorial: false,
            onStarted
        );
        SendStartRequest(vStage, vRequest);
    }

    /// <summary>
    /// Sends the request that starts a run. Does nothing while an earlier request is unanswered or the next scene
    /// loads, because a second run would cost a second dungeon key.
    /// </summary>
    protected void SendStartRequest(KQ_StageData vStage, IEnumerator vRequest)
    {
        bool bUnanswered = m_vStartRequest != null && !m_vStartRequest.IsDone;
        if (bUnanswered || KQ_ResMGR.a_inst.a_bIsSwitching)
            return;

        m_vStageCtrl.a_iStageID = vStage.a_iID;
        m_vStartRequest = CurrentScreen?.StartWithInputLocked(vRequest);
    }

    /// <summary>Shows the rating that the hero has in the stage.</summary>
    private void MyPlayerGradeSetting(KQ_CoreLevelData? vRating) => ShowRating(m_vMyGrade, vRating);

    /// <summary>Shows the rating that the stage recommends. Without a stage, shows a dash.</summary>
    private void StageGradeSetting(KQ_CoreLevelData? vRating)
    {
        m_vStageGrade.OrNull()?.Text = TextFormatter.NoValue;
        ShowRating(m_vStageGrade, vRating);
    }
}

/// <summary>Speech bubble of an NPC in a menu. Each tap shows the next line.</summary>
public class NpcDialogue : KQ_SimpleComp
{
    /// <summary>Text keys of the lines that the NPC says if <see cref="Begin"/> gets no others.</summary>
    [TextKey]
    public string[] m_strLineKeys = [];

    /// <summary>Shows the current line.</summary>
    [Needed]
    public Label m_vLine = null!;

    /// <summary>Shown while there are more lines.</summary>
    [Needed]
    public SceneObject m_vMoreMark = null!;

    private string[] m_strCurrentKeys = [];
    private int m_iLine;

    /// <summary>Shows the first line.</summary>
    /// <param name="strLineKeys">Text keys of the lines to use instead of the default ones.</param>
    public void Begin(string[]? strLineKeys = null)
    {
        m_strCurrentKeys = strLineKeys ?? m_strLineKeys;
        ShowLine(0);
    }

    /// <summary>Shows the next line. The last line stays.</summary>
    public void Next() => ShowLine(m_iLine + 1);

    private void ShowLine(int iLine)
    {
        int iLastLine = m_strCurrentKeys.Length - 1;
        m_iLine = Math.Min(iLine, iLastLine);
        ResetFormatKEY(m_vLine, m_strCurrentKeys.ElementAtOrDefault(m_iLine));
        m_vMoreMark.SetActive(m_iLine < iLastLine);
    }
}
