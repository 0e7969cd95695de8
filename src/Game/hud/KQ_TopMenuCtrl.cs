namespace Orvane.Game;

/// <summary>The bar at the top of menu screens.</summary>
public partial class KQ_TopMenuCtrl : KQ_Component
{
    /// <summary>The screen's title.</summary>
    public LocalizedLabel? m_vTitle;

    /// <summary>The bar's parts, by <see cref="KQ_MenuObjects"/>.</summary>
    public SceneObject?[]? m_vMenuObjects;

    /// <summary>The marks for something new, by <see cref="KQ_MenuObjects"/>.</summary>
    public SceneObject?[]? m_vNewObjects;

    /// <summary>The account's gold.</summary>
    public Label? m_vGold;

    /// <summary>The account's odin.</summary>
    public Label? m_vOdin;

    public enum KQ_MenuObjects
    {
        Title, Achieve, Smith, Skill, Friend, Life, Odin, Gold, Shop, Inventory,
        StageTitle, Suppression, Back, Option, StagePrepareClose, UserInformationClose, FriendClose, FriendInfoClose, CharInfo, DaliyKey,
        ArenaKey, RaidKey, KayaKey, CharInfoTitle, Mail, FamePoint, Channel, ExpBar, TerritoryKey, PlunderKey,
        TitleBG, BuffUI, RealTimeRaidKey, CostumeStone, TitleOnly, btt_ancient_ticket, Count,
    }

    /// <summary>Shows the account's balances as they are now.</summary>
    public virtual void ResetTopValue()
    {
        var vAccount = KQ_GlobalChartMGR.a_inst.a_vAccountCtrl;
        ResetWealth(m_vGold, vAccount.a_lGold);
        ResetWealth(m_vOdin, vAccount.a_lOdin);
    }

    public virtual SceneObject? GetNewObject(KQ_MenuObjects eNewObject) => m_vNewObjects.At((int)eNewObject);

    public void SetNewObject(KQ_MenuObjects eNewObject, bool bEnable) => GetNewObject(eNewObject).OrNone()?.SetActive(bEnable);

    /// <summary>The mail button while it is shown.</summary>
    public SceneObject? GetMailTransform() => m_vMenuObjects.At((int)KQ_MenuObjects.Mail).OrNone() is { Active: true } vMail ? vMail : null;
}
