namespace Orvane.Game;

// What every screen asks of the ancient force's popups. A class stays abstract until its popup and template are built.

/// <summary>Chooses the character's ancient force and then loads the scene.</summary>
public abstract partial class KQ_AncientForcePopupCtrl : KQ_SimpleComp
{
    public abstract void ResetCTRL(KQ_SceneLoader? vLoader);
}

/// <summary>Chooses the kind of a tribute.</summary>
public abstract partial class KQ_AncientTributeSelectorCtrl : KQ_SimpleComp
{
    public abstract void ResetCTRL(int iShopID, KQ_ShopTabType eTabType);
}
