namespace Orvane.Game;

/// <summary>
/// Base of the panels where the player offers tributes to an ancient set. There is a slider for each of the three kinds
/// of tributes, and a button with the price in gold.
/// </summary>
public abstract class TributePanel : KQ_SimpleComp, ILiveView
{
    public KQ_AncientMaterialStorageItemCtrl[] m_vRows = [];

    [Needed]
    public PriceButton m_vPrice = null!;

    /// <summary>Number of tributes that the player has chosen to offer.</summary>
    protected long m_lTotal;

    /// <summary>Price in gold for offering them.</summary>
    protected long m_lPriceGold;

    // What the set needs.
    private KQ_AncientSkillLiberateData? m_vAncientLiberateDATA;

    /// <summary>Id of the set.</summary>
    public int a_iGurrentGroupID => m_vAncientLiberateDATA?.a_iID ?? 0;

    protected bool HasTooLittleGold => Account.a_lGold < m_lPriceGold;

    /// <summary>The progress with the set.</summary>
    private KQ_AncientForce? AncientSet => Account.GetCharacterDB()?.GetAncientProgress(a_iGurrentGroupID);

    public void AddShownValues(ref StateHash hash) => hash.AddWealth();

    public void Redraw()
    {
        if (m_vAncientLiberateDATA == null || AncientSet is not { } vSet)
            return;

        for (var i = 0; i < m_vRows.Length; i++)
            m_vRows[i].Follow(vSet.a_lResources[i]);
    }

    /// <summary>Shows what a set needs.</summary>
    public void ResetCTRL(int iGroupID)
    {
        var vCosts = AncientSets.FindLiberationCosts(iGroupID);
        var vSet = Account.GetCharacterDB()?.GetAncientProgress(iGroupID);
        if (vCosts == null || vSet == null)
            return;

        m_vAncientLiberateDATA = vCosts;
        ResetTable(vCosts, vSet);
        ResetPriceGold();
    }

    /// <summary>Calculates and shows the price. Called when the player has moved a slider.</summary>
    public virtual void ResetPriceGold()
    {
        RegisterTotalGold();
        RegisterResourcenGold();
    }

    /// <summary>Offers tributes.</summary>
    /// <param name="lAmounts">Number of tributes of each kind.</param>
    public void OnSaveAncientResources(int iGroupID, long[] lAmounts) =>
        CurrentScreen?.StartWithInputLocked(
            Account.DoAPI_SAVE_RESOURCES_ANCIENT(
                iGroupID,
                lAmounts,
                CreateEventDelegate(this, nameof(MaterialStorageResponse))
            )
        );

    /// <summary>Called when the service has taken the tributes.</summary>
    public virtual void MaterialStorageResponse()
    {
        Sounds.Play("ui_forge_good");
        KQ_AncientForceUI.Current?.OnResourceRegist();
    }

    /// <summary>Asks whether to pay and to offer the chosen tributes.</summary>
    protected void AskToOffer()
    {
        var lAmounts = Array.ConvertAll(m_vRows, vRow => vRow.a_lAmount);
        var onYes = CreateEventDelegate(this, nameof(OnSaveAncientResources), a_iGurrentGroupID, lAmounts);
        CurrentScreen?.AskToConfirm(GetMessage(), onYes);
    }

    /// <summary>Fills a row for each kind of tribute, the resources that an ancient set needs.</summary>
    private void ResetTable(KQ_AncientSkillLiberateData vCosts, KQ_AncientForce vSet)
    {
        for (var i = 0; i < vCosts.a_eMaterialIDs.Length; i++)
        {
            var eTribute = vCosts.a_eMaterialIDs[i];
            m_vRows[i]
                .ResetCTRL(
                    eTribute,
                    lNeed: vCosts.a_lNeeds[i],
                    lOwned: Account.GetResources(eTribute),
                    lOffered: vSet.a_lResources[i],
                    vPanel: this
                );
        }
    }

    private void RegisterTotalGold()
    {
        m_lTotal = m_vRows.Sum(vRow => vRow.a_lAmount);
        m_lPriceGold = AncientSets.GetTributePrice(m_lTotal);
    }

    private void RegisterResourcenGold()
    {
        m_vPrice.Show(m_lPriceGold);

        // Until the player has chosen a tribute, the button looks unusable, so that the keyboard focus starts
        // elsewhere. A click still tells the reason. Restyling would remove the shortcut key.
        m_vPrice.m_vButton.Restyle(m_lTotal > 0 ? "primary" : "barred");
        m_vPrice.m_vButton.Shortcut = Key.Enter;
    }

    /// <summary>Returns the question whether to pay. It names the tributes, their number and the price.</summary>
    private string GetMessage()
    {
        // Every set needs three kinds of tributes.
        var vNames = Array.ConvertAll(m_vRows, vRow =>
            Localization.Get(KQ_ResourceData.GetNameKeyData(vRow.a_eResType))
        );
        var strPrice = Localization.Format("text_key_ui_format_wealth", m_lPriceGold);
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

/// <summary>The page of the ancient screen where the player offers tributes.</summary>
public class KQ_AncientForecResourceSliderCtrl : TributePanel
{
    [Needed]
    public AncientProgress m_vProgress = null!;

    public override void ResetPriceGold()
    {
        base.ResetPriceGold();
        m_vProgress.Show(a_iGurrentGroupID, iMoreParts: 0, m_lTotal);
    }

    public void OnOpenShopPackage(KQ_ShopBannerCtrl vBanner) => CurrentScreen?.OpenShopPackage(vBanner);

    /// <summary>
    /// Called by the button. Asks whether to offer the tributes (resources) to the ancient set, or tells why that is
    /// not possible.
    /// </summary>
    /// <param name="vBanner">The package that the shop shows if the player needs more gold.</param>
    public void TryMaterialStorage(KQ_ShopBannerCtrl vBanner)
    {
        var hasChosenTributes = m_lTotal > 0;
        if (!hasChosenTributes)
        {
            CurrentScreen?.ShowBriefMessage(Localization.Get("text_key_ui_none_resource_regist"));
            return;
        }

        if (HasTooLittleGold)
        {
            var onYes = CreateEventDelegate(this, nameof(OnOpenShopPackage), vBanner);
            CurrentScreen?.AskToConfirm(Localization.Get("text_key_ui_not_enough_gold"), onYes);
            return;
        }

        AskToOffer();
    }
}

/// <summary>Popup where the player offers tributes. It closes after that.</summary>
public class KQ_AncientMaterialStorageCtrl : TributePanel
{
    /// <summary>
    /// Called by the button. Asks whether to offer the tributes. If the player has not chosen any, the popup closes.
    /// </summary>
    public void TryMaterialStorage()
    {
        if (m_lTotal == 0)
            CurrentScreen?.DestroyUI(Owner);
        else if (HasTooLittleGold)
            CurrentScreen?.ShowMessage(Localization.Get("text_key_ui_gold_shortage"));
        else
            AskToOffer();
    }

    public override void MaterialStorageResponse()
    {
        base.MaterialStorageResponse();
        CurrentScreen?.DestroyUI(Owner);
    }
}
