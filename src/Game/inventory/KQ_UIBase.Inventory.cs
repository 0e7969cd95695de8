namespace Orvane.Game;

// Opens the inventory, the item book, the materials box and the settings of the automatic sale.
public partial class KQ_UIBase
{
    protected KQ_MaterialBoxCtrl? m_vMaterialBoxCTRL;
    protected KQ_AutoSellPopupCtrl? m_vSuppressionAutoSellSetCTRL;

    public virtual void OpenInventory() => KQ_ResMGR.a_inst.LoadScene("ui_scene_inventory");

    /// <summary>Opens the item book.</summary>
    /// <param name="vIndex">Its index is a <see cref="KQ_AtlasType"/>.</param>
    public void OnClickInsertItemAtlas(KQ_SceneLoader? vLoader, KQ_IndexCtrl? vIndex)
    {
        if (!vLoader.Exists() || !vIndex.Exists())
            return;

        KQ_ItemAtlasUI.a_eAtlasType = (KQ_AtlasType)vIndex.a_iIndex;
        vLoader.LoadScene();
    }

    public virtual void OpenMaterialsBoxPopup()
    {
        if (!m_vMaterialBoxCTRL.Exists())
        {
            m_vMaterialBoxCTRL = AddPopupUnchecked<KQ_MaterialBoxCtrl>(KQ_Constant.m_strMaterialsBox);
            m_vMaterialBoxCTRL.OrNull()?.InitCtrl();
        }
    }

    public void OnCloseMaterialBox() => ClosePopup(ref m_vMaterialBoxCTRL);

    /// <summary>Opens the settings of the automatic sale.</summary>
    /// <param name="vResponse">See <see cref="KQ_AutoSellPopupCtrl.ResetCTRL"/>.</param>
    public virtual void OpenSuppressionAutoSellSetPopupUI(KQ_CallLocaleType eLocale, Callback? vResponse)
    {
        CloseSuppressionAutoSellSetPopupUI();
        m_vSuppressionAutoSellSetCTRL = AddPopup<KQ_AutoSellPopupCtrl>(KQ_Constant.m_strSetAutoSellPopuUI);
        m_vSuppressionAutoSellSetCTRL.OrNull()?.ResetCTRL(eLocale, vResponse);
    }

    public virtual void CloseSuppressionAutoSellSetPopupUI() => ClosePopup(ref m_vSuppressionAutoSellSetCTRL);
}
