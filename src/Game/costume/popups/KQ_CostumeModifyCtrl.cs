using static Orvane.Game.KQ_CostumeModifyType;

namespace Orvane.Game;

/// <summary>
/// Popup that draws the stats or the parts of a costume again at random. The player can undo the last draw. It also
/// shows the random stats and parts of a new costume.
/// </summary>
public class KQ_CostumeModifyCtrl : KQ_SimpleComp
{
    [AssetName(typeof(SceneObject))]
    public const string Template = KQ_Constant.m_strCostumeModifyResultPopupUI;

    /// <summary>Seconds that the animation plays.</summary>
    private const float RevealSeconds = 0.4f;

    [Needed]
    public KQ_CostumeCtrl m_vHeader = null!;

    [Needed]
    public Label m_vModifyTitle = null!;

    /// <summary>Title of <see cref="m_vOld"/>.</summary>
    [Needed]
    public Label m_vOldTitle = null!;

    /// <summary>Title of <see cref="m_vNew"/>.</summary>
    [Needed]
    public Label m_vNewTitle = null!;

    /// <summary>The stats or parts before the draw. For a new costume, its stats.</summary>
    [Needed]
    public CostumeLines m_vOld = null!;

    /// <summary>
    /// The stats or parts after the draw. For a new costume, its parts. An animation plays when they are shown.
    /// </summary>
    [Needed]
    public CostumeLines m_vNew = null!;

    /// <summary>Shown instead of <see cref="m_vNew"/> until the first draw.</summary>
    [Needed]
    public SceneObject m_vQuestionMarks = null!;

    /// <summary>Parent of the buttons that draw and undo.</summary>
    [Needed]
    public SceneObject m_vChangeButtons = null!;

    /// <summary>Shown for a new costume.</summary>
    [Needed]
    public SceneObject m_vPurchaseView = null!;

    /// <summary>Button that draws.</summary>
    [Needed]
    public PriceButton m_vChange = null!;

    /// <summary>Button that undoes the last draw.</summary>
    [Needed]
    public PriceButton m_vRollback = null!;

    private Callback? m_vCloseDelegate;

    /// <summary>Ids of the stats or parts that were drawn last. Null until the first draw.</summary>
    private int[]? m_iDrawnIDs;

    // The costume of the hero.
    private KQ_CostumeItem m_vRealCostume = null!;

    // A copy of the costume before the last draw that has succeeded. The service can only restore that one.
    private KQ_CostumeItem m_vBeforeLastDraw = null!;

    // A copy of the costume before the running call.
    private KQ_CostumeItem m_vBeforeRequest = null!;

    /// <summary>Whether the popup draws stats or parts, or shows a new costume.</summary>
    public KQ_CostumeModifyType eModifyType { get; private set; } = None;

    private int RollbackCost => m_vRealCostume.GradeRow?.a_iRollbackCost ?? 0;

    /// <summary>Shows the stats or parts of a costume, and the button that draws them again.</summary>
    /// <param name="vCloseDelegate">Runs when the player closes the popup.</param>
    public void ResetCTRL(
        KQ_CharacterCtrl? vCharCTRL,
        KQ_CostumeItem vITEM,
        KQ_CostumeModifyType eTYPE,
        Callback? vCloseDelegate
    )
    {
        m_vRealCostume = vITEM;
        eModifyType = eTYPE;
        m_vCloseDelegate = vCloseDelegate;
        m_vBeforeLastDraw = MakeCopyCostumeDATA();
        var strTitleKEY = eTYPE switch
        {
            Part => "text_key_ui_costume_part_change",
            Stat => "text_key_ui_costume_stat_change",
            _ => "text_key_ui_item_result_text",
        };
        ResetFormatKEY(m_vModifyTitle, strTitleKEY);
        ResetFormatKEY(m_vChange.m_vButton.Caption, strTitleKEY);
        m_vHeader.ResetITEM(vCharCTRL, vITEM, vShopBase: null);
        ResetView();
        ResetContents();
        ResetButtons();
    }

    public void ResetContents()
    {
        if (eModifyType == PurchaseResult)
            ResetPurchaseResultINFOs();
        else
            ResetChangeINFOs();
    }

    /// <summary>Called by the button that draws. Asks whether to pay.</summary>
    public void ModifyByType()
    {
        string strQuestion =
            eModifyType == Part ? "text_key_ui_costume_chemi_modify_cost" : "text_key_ui_costume_stat_modify_cost";
        Ask(strQuestion, m_vRealCostume.GetRedrawPrice(eModifyType), nameof(DoModify));
    }

    /// <summary>Called by the button that undoes the last draw. Asks whether to pay.</summary>
    public void OnRollBack() => Ask("text_key_ui_costume_modify_rollback_cost", RollbackCost, nameof(DoRollback));

    public void Close() => ExecDelegate(m_vCloseDelegate);

    public void OnOK() => Close();

    public void EndOfEffect() => CurrentScreen?.EnableINPUT(true);

    private KQ_CostumeItem MakeCopyCostumeDATA() =>
        m_vRealCostume.CopyAt(m_vRealCostume.a_eGrade, m_vRealCostume.a_iUpgrade);

    /// <summary>Shows the buttons, or the text for a new costume.</summary>
    private void ResetView()
    {
        m_vChangeButtons.SetActive(eModifyType != PurchaseResult);
        m_vPurchaseView.SetActive(eModifyType == PurchaseResult);
    }

    private void ResetButtons()
    {
        m_vChange.Show(m_vRealCostume.GetRedrawPrice(eModifyType));
        m_vRollback.Show(RollbackCost, m_iDrawnIDs != null);
    }

    /// <summary>Shows the stats or parts before and after the last draw.</summary>
    private void ResetChangeINFOs()
    {
        var isDrawn = m_iDrawnIDs != null;
        ResetFormatKEY(m_vOldTitle, isDrawn ? "text_key_ui_costume_former" : "text_key_ui_costume_current");
        ResetFormatKEY(m_vNewTitle, "text_key_ui_costume_new");
        m_vOld.Show(m_vBeforeLastDraw, eModifyType);
        m_vNew.Show(m_vRealCostume, eModifyType);
        m_vQuestionMarks.SetActive(!isDrawn);

        // The animation plays whenever the object appears.
        m_vNew.Owner.SetActive(false);
        m_vNew.Owner.SetActive(isDrawn);
    }

    /// <summary>Shows the stats and parts of a new costume.</summary>
    private void ResetPurchaseResultINFOs()
    {
        var strElement = Localization.Get(KQ_ItemCtrl.GetElementTypeName(m_vRealCostume.a_eElementType));
        ResetFormatKEY(m_vOldTitle, "text_key_ui_costume_stats");
        ResetFormatKEY(m_vNewTitle, "text_key_ui_costume_element_on", strElement);
        m_vOld.Show(m_vRealCostume, Stat);
        m_vNew.Show(m_vRealCostume, Part);
        m_vQuestionMarks.SetActive(false);
        Start(WaitForAnimation("ui_reward"));
    }

    /// <summary>Asks whether to pay this much odin. If the player has too little, they can buy some.</summary>
    /// <param name="strAction">Name of the method that runs if the answer is yes.</param>
    private void Ask(string strKEY, int iPrice, string strAction)
    {
        if (CostumeScreen.HasOdinOrOfferIt(iPrice))
            CostumeScreen.AskPlayer(Localization.Format(strKEY, iPrice), CreateEventDelegate(this, strAction));
    }

    /// <summary>Draws the stats or parts again. Called when the player has agreed to pay for it.</summary>
    private void DoModify()
    {
        m_vBeforeRequest = MakeCopyCostumeDATA();
        CostumeScreen.SendCostumeCall(
            CostumeScreen.a_vAccountCtrl.DoAPI_COSTUME_MODIFY(
                m_vRealCostume.a_lGUID,
                (byte)eModifyType,
                CreateEventDelegate(this, nameof(ModifyResponse))
            )
        );
    }

    /// <summary>Called when the service has drawn new stats or parts.</summary>
    private void ModifyResponse(int[] iDrawnIDs)
    {
        m_vBeforeLastDraw = m_vBeforeRequest;
        m_iDrawnIDs = iDrawnIDs;
        ResetContents();
        ResetButtons();
        Start(WaitForAnimation("ui_forge_good"));
    }

    private void DoRollback() =>
        CostumeScreen.SendCostumeCall(
            CostumeScreen.a_vAccountCtrl.DoAPI_COSTUME_MODIFY_ROLLBACK(
                m_vRealCostume.a_lGUID,
                (byte)eModifyType,
                m_vBeforeLastDraw.GetIDs(eModifyType),
                CreateEventDelegate(KQ_UIBase.a_vCurrentUI, nameof(KQ_UIBase.CostumeModifyRollbackResponse))
            )
        );

    /// <summary>Keeps the input off while the animation plays.</summary>
    private IEnumerator WaitForAnimation(string strSound)
    {
        CurrentScreen?.EnableINPUT(false);
        Sounds.Play(strSound);
        yield return Wait.Seconds(RevealSeconds);
        EndOfEffect();
    }
}
