namespace Orvane.Game;

// What every screen asks of the inventory's popups. A class stays abstract until its popup and template are built.

/// <summary>The window from which a sweep or its settings are called.</summary>
public enum KQ_CallLocaleType
{
    Prepare = 0,
    Result = 1,
}

/// <summary>The materials that the account holds.</summary>
public abstract partial class KQ_MaterialBoxCtrl : KQ_SimpleComp
{
    public abstract void InitCtrl();
}

/// <summary>Sets which loot is sold at once.</summary>
public abstract partial class KQ_AutoSellPopupCtrl : KQ_SimpleComp
{
    public abstract void ResetCTRL(KQ_CallLocaleType eLocale, Callback? vResponse);
}
