namespace Orvane.Game;

// What every screen asks of the smithy's popups. A class stays abstract until its popup and template are built.

/// <summary>Reinforces an item without a visit to the smith.</summary>
public abstract partial class KQ_ReinforceDirectCtrl : KQ_SimpleComp;

/// <summary>Offers, part by part, the new items that beat the worn ones.</summary>
public abstract partial class KQ_ShiftItemCtrl : KQ_SimpleComp
{
    public abstract void DoNextStep(bool bEquip);
}

/// <summary>Chooses the element of a bundle of upgrade stones.</summary>
public abstract partial class KQ_UpgradeStoneSelectorCtrl : KQ_SimpleComp
{
    public abstract void ResetCTRL(int iShopID, KQ_ShopTabType eTabType, KQ_MissionCtrl? vMission);
}
