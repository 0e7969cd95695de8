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

    public enum KQ_MenuObjects
    {
        Title, Achieve, Smith, Skill, Friend, Life, Odin, Gold, Shop, Inventory,
        StageTitle, Suppression, Back, Option, StagePrepareClose, UserInformationClose, FriendClose, FriendInfoClose, CharInfo, DaliyKey,
        ArenaKey, RaidKey, KayaKey, CharInfoTitle, Mail, FamePoint, Channel, ExpBar, TerritoryKey, PlunderKey,
        TitleBG, BuffUI, RealTimeRaidKey, CostumeStone, TitleOnly, btt_ancient_ticket, Count,
    }

    public virtual SceneObject? GetNewObject(KQ_MenuObjects eNewObject) => m_vNewObjects.At((int)eNewObject);

    public void SetNewObject(KQ_MenuObjects eNewObject, bool bEnable) => GetNewObject(eNewObject).OrNone()?.SetActive(bEnable);

    /// <summary>The mail button while it is shown.</summary>
    public SceneObject? GetMailTransform() => m_vMenuObjects.At((int)KQ_MenuObjects.Mail).OrNone() is { Active: true } vMail ? vMail : null;
}
