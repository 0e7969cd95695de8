using static Orvane.Game.KQ_CostumeModifyType;

namespace Orvane.Game;

/// <summary>
/// Draws a costume's parts or stats anew and can take that back. It also reveals what a bought costume has drawn.
/// </summary>
public class KQ_CostumeModifyCtrl : KQ_SimpleComp
{
    [AssetName(typeof(SceneObject))]
    public const string Template = KQ_Constant.m_strCostumeModifyResultPopupUI;

    private const float RevealSeconds = 0.4f;

    [Needed]
    public KQ_CostumeCtrl m_vHeader = null!;

    [Needed]
    public Label m_vModifyTitle = null!,
        m_vOldTitle = null!,
        m_vNewTitle = null!;

    /// <summary>
    /// Before and after a change, or the stats and parts of a bought costume. Showing them plays their reveal.
    /// </summary>
    [Needed]
    public CostumeLines m_vOld = null!,
        m_vNew = null!;

    [Needed]
    public SceneObject m_vQuestionMarks = null!,
        m_vChangeButtons = null!,
        m_vPurchaseView = null!;

    [Needed]
    public PriceButton m_vChange = null!,
        m_vRollback = null!;

    private Callback? m_vCloseDelegate;

    /// <summary>The ids that the last change in this popup has drawn.</summary>
    private int[]? m_iNews;

    private KQ_CostumeItem m_vRealCostume = null!;

    // As it was before the last change that succeeded, which is all that the service lets a rollback restore.
    private KQ_CostumeItem m_vTemplateCostume = null!;
    private KQ_CostumeItem m_vBeforeRequest = null!;

    public KQ_CostumeModifyType eModifyType { get; private set; } = None;

    private int RollbackCost => m_vRealCostume.GradeRow?.a_iRollbackCost ?? 0;

    public void ResetCTRL(
        KQ_CharacterCtrl? vCharCTRL,
        KQ_CostumeItem vITEM,
        KQ_CostumeModifyType eTYPE,
        Callback? vCloseDelegate
    )
    {
        (m_vRealCostume, eModifyType, m_vCloseDelegate) = (vITEM, eTYPE, vCloseDelegate);
        m_vTemplateCostume = MakeCopyCostumeDATA();
        string strTitle = eTYPE switch
        {
            Part => "text_key_ui_costume_part_change",
            Stat => "text_key_ui_costume_stat_change",
            _ => "text_key_ui_item_result_text",
        };
        ResetFormatKEY(m_vModifyTitle, strTitle);
        m_vHeader.ResetITEM(vCharCTRL, vITEM, null);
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

    public void ModifyByType()
    {
        string strQuestion =
            eModifyType == Part ? "text_key_ui_costume_chemi_modify_cost" : "text_key_ui_costume_stat_modify_cost";
        Ask(strQuestion, m_vRealCostume.ChangeCost(eModifyType), nameof(DoModify));
    }

    public void OnRollBack() => Ask("text_key_ui_costume_modify_rollback_cost", RollbackCost, nameof(DoRollback));

    public void Close() => ExecDelegate(m_vCloseDelegate);

    public void OnOK() => Close();

    public void EndOfEffect() => CurrentScreen?.EnableINPUT(true);

    private KQ_CostumeItem MakeCopyCostumeDATA() =>
        m_vRealCostume.CopyAt(m_vRealCostume.a_eGrade, m_vRealCostume.a_iUpgrade);

    private void ResetView()
    {
        m_vChangeButtons.SetActive(eModifyType != PurchaseResult);
        m_vPurchaseView.SetActive(eModifyType == PurchaseResult);
    }

    private void ResetButtons()
    {
        m_vChange.Show(m_vRealCostume.ChangeCost(eModifyType));
        m_vRollback.Show(RollbackCost, m_iNews != null);
    }

    private void ResetChangeINFOs()
    {
        ResetFormatKEY(m_vOldTitle, m_iNews != null ? "text_key_ui_costume_former" : "text_key_ui_costume_current");
        ResetFormatKEY(m_vNewTitle, "text_key_ui_costume_new");
        m_vOld.Show(m_vTemplateCostume, eModifyType);
        m_vNew.Show(m_vRealCostume, eModifyType);
        m_vNew.Owner.SetActive(false);
        m_vNew.Owner.SetActive(m_iNews != null);
        m_vQuestionMarks.SetActive(m_iNews == null);
    }

    private void ResetPurchaseResultINFOs()
    {
        ResetFormatKEY(m_vOldTitle, "text_key_ui_costume_stats");
        string strElement = Localization.Get(KQ_ItemCtrl.GetElementTypeName(m_vRealCostume.a_eElementType));
        ResetFormatKEY(m_vNewTitle, "text_key_ui_costume_element_on", strElement);
        m_vOld.Show(m_vRealCostume, Stat);
        m_vNew.Show(m_vRealCostume, Part);
        m_vQuestionMarks.SetActive(false);
        Start(Reveal("ui_reward"));
    }

    private void Ask(string strKEY, int iPrice, string strAction)
    {
        if (CostumeScreen.HasOdin(iPrice))
            CostumeScreen.Confirm(Localization.Format(strKEY, iPrice), CreateEventDelegate(this, strAction));
    }

    private void DoModify()
    {
        m_vBeforeRequest = MakeCopyCostumeDATA();
        CostumeScreen.Send(
            CostumeScreen.a_vAccountCtrl.DoAPI_COSTUME_MODIFY(
                m_vRealCostume.a_lGUID,
                (byte)eModifyType,
                CreateEventDelegate(this, nameof(ModifyResponse))
            )
        );
    }

    private void ModifyResponse(int[] iNews)
    {
        (m_vTemplateCostume, m_iNews) = (m_vBeforeRequest, iNews);
        ResetContents();
        ResetButtons();
        Start(Reveal("ui_forge_good"));
    }

    private void DoRollback() =>
        CostumeScreen.Send(
            CostumeScreen.a_vAccountCtrl.DoAPI_COSTUME_MODIFY_ROLLBACK(
                m_vRealCostume.a_lGUID,
                (byte)eModifyType,
                m_vTemplateCostume.GetIDs(eModifyType),
                CreateEventDelegate(KQ_UIBase.a_vCurrentUI, nameof(KQ_UIBase.CostumeModifyRollbackResponse))
            )
        );

    private IEnumerator Reveal(string strSound)
    {
        CurrentScreen?.EnableINPUT(false);
        Sounds.Play(strSound);
        yield return Wait.Seconds(RevealSeconds);
        EndOfEffect();
    }
}
