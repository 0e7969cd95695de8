namespace Orvane.Game;

/// <summary>Three tributes with a slider each, and the button that feeds them to a set for gold.</summary>
public abstract class AncientFeeding : KQ_SimpleComp, ILiveView
{
    public KQ_AncientMaterialStorageItemCtrl[] m_vRows = [];

    [Needed]
    public PriceButton m_vPrice = null!;

    /// <summary>How many tributes are chosen, and the gold for them.</summary>
    protected long m_lTotal,
        m_lPriceGold;

    private KQ_AncientSkillLiberateData? m_vAncientLiberateDATA;

    public int a_iGurrentGroupID => m_vAncientLiberateDATA?.a_iID ?? 0;

    protected bool LacksGold => Account.a_lGold < m_lPriceGold;

    protected bool HoldsAny => Array.Exists(m_vRows, static vRow => Account.GetResources(vRow.a_eResType) > 0);

    private KQ_AncientForce? Fed => Account.GetCharacterDB()?.AncientOrEmpty(a_iGurrentGroupID);

    public void AddShownValues(ref StateHash hash)
    {
        hash.AddWealth();
        hash.Add(Account.a_iLoadCount);
    }

    public void Redraw()
    {
        if (m_vAncientLiberateDATA == null || Fed is not { } vForce)
            return;

        foreach (var (i, vRow) in m_vRows.Index())
            vRow.Follow(vForce.a_lResources[i]);
    }

    public void ResetCTRL(int iGroupID)
    {
        if (
            AncientSets.FindLiberationCosts(iGroupID) is not { } vCosts
            || Account.GetCharacterDB()?.AncientOrEmpty(iGroupID) is not { } vForce
        )
        {
            return;
        }

        m_vAncientLiberateDATA = vCosts;
        ResetTable(vCosts, vForce);
        ResetPriceGold();
    }

    public virtual void ResetPriceGold()
    {
        RegisterTotalGold();
        RegisterResourcenGold();
    }

    /// <param name="lAmounts">By material, what the player agreed to give.</param>
    public void OnSaveAncientResources(int iGroupID, long[] lAmounts) =>
        CurrentScreen?.StartWithInputLocked(
            Account.DoAPI_SAVE_RESOURCES_ANCIENT(
                iGroupID,
                lAmounts,
                CreateEventDelegate(this, nameof(MaterialStorageResponse))
            )
        );

    public virtual void MaterialStorageResponse()
    {
        Sounds.Play("ui_forge_good");
        KQ_AncientForceUI.Current?.OnResourceRegist();
    }

    protected void AskToFeed()
    {
        long[] lAmounts = Array.ConvertAll(m_vRows, vRow => vRow.a_lAmount);
        CurrentScreen?.AskToConfirm(
            GetMessage(),
            CreateEventDelegate(this, nameof(OnSaveAncientResources), a_iGurrentGroupID, lAmounts)
        );
    }

    private void ResetTable(KQ_AncientSkillLiberateData vCosts, KQ_AncientForce vForce)
    {
        foreach (var (i, eType) in vCosts.a_eMaterialIDs.Index())
            m_vRows[i].ResetCTRL(eType, vCosts.a_lNeeds[i], Account.GetResources(eType), vForce.a_lResources[i], this);
    }

    private void RegisterTotalGold()
    {
        m_lTotal = m_vRows.Sum(vRow => vRow.a_lAmount);
        m_lPriceGold = AncientSets.GoldFor(m_lTotal);
    }

    private void RegisterResourcenGold()
    {
        m_vPrice.Show(m_lPriceGold);

        // Until something is chosen, the focus frame begins there. The button still answers, and keeps its key.
        m_vPrice.m_vButton.Restyle(m_lTotal > 0 ? "primary" : "barred");
        m_vPrice.m_vButton.Shortcut = Key.Enter;
    }

    private string GetMessage()
    {
        object[] vNames =
        [
            .. m_vRows.Select(vRow => Localization.Get(KQ_ResourceData.GetNameKeyData(vRow.a_eResType))),
        ];
        string strPrice = Localization.Format("text_key_ui_format_wealth", m_lPriceGold);
        return Localization.Format(
            "text_key_ancient_resourec_check_msg",
            vNames[0],
            vNames[1],
            vNames[2],
            m_lTotal,
            strPrice
        );
    }
}

/// <summary>The feeding page of the ancient force screen.</summary>
public class KQ_AncientForecResourceSliderCtrl : AncientFeeding
{
    [Needed]
    public AncientProgress m_vProgress = null!;

    public override void ResetPriceGold()
    {
        base.ResetPriceGold();
        m_vProgress.Show(a_iGurrentGroupID, 0, m_lTotal);
    }

    [Harmless]
    public void OnOpenShopPackage(KQ_ShopBannerCtrl vBanner) => CurrentScreen?.OpenShopPackage(vBanner);

    /// <param name="vBanner">Names the package that is offered when gold is short.</param>
    public void TryMaterialStorage(KQ_ShopBannerCtrl vBanner)
    {
        if (m_lTotal == 0)
        {
            string strWhy = HoldsAny ? "text_key_ui_none_resource_regist" : "text_key_ui_material_empty";
            CurrentScreen?.MessageBox(KQ_MBType.OneButton, Localization.Get(strWhy), null, bTimer: true);
        }
        else if (LacksGold)
        {
            CurrentScreen?.AskToConfirm(
                Localization.Get("text_key_ui_not_enough_gold"),
                CreateEventDelegate(this, nameof(OnOpenShopPackage), vBanner)
            );
        }
        else
        {
            AskToFeed();
        }
    }
}

/// <summary>The same as a popup, which closes when it is done.</summary>
public class KQ_AncientMaterialStorageCtrl : AncientFeeding
{
    /// <summary>Stands in the button's place for whoever has nothing to give.</summary>
    [Needed]
    public SceneObject m_vSources = null!;

    public override void ResetPriceGold()
    {
        base.ResetPriceGold();
        m_vPrice.Owner.SetActive(HoldsAny);
        m_vSources.SetActive(!HoldsAny);
    }

    public void TryMaterialStorage()
    {
        if (m_lTotal == 0)
            CurrentScreen?.DestroyUI(Owner);
        else if (LacksGold)
            CurrentScreen?.ShowMessage(Localization.Get("text_key_ui_gold_shortage"));
        else
            AskToFeed();
    }

    public override void MaterialStorageResponse()
    {
        base.MaterialStorageResponse();
        CurrentScreen?.DestroyUI(Owner);
    }
}
