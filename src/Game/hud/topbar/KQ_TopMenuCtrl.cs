namespace Orvane.Game;

/// <summary>The bar at the top of menu screens. A screen sets <see cref="a_eMenuType"/> and calls <see cref="ResetMenuStyle"/>.</summary>
public partial class KQ_TopMenuCtrl : KQ_Component, ILiveView
{
    /// <summary>The bar's parts, by <see cref="KQ_MenuObjects"/>.</summary>
    public SceneObject?[]? m_vMenuObjects;

    /// <summary>The marks for something new, by <see cref="KQ_MenuObjects"/>.</summary>
    public SceneObject?[]? m_vNewObjects;

    /// <summary>What lights the shortcut of the open screen, by <see cref="KQ_CurrnetSceneMark"/>.</summary>
    public SceneObject?[]? m_vCurrentSceneMark;

    /// <summary>The shortcuts' touch areas, by <see cref="KQ_CurrnetSceneMark"/>.</summary>
    public TouchArea?[]? m_vShortCutCollider;

    private bool? m_bBackLeadsHome;

    public enum KQ_MenuObjects
    {
        Title, Achieve, Smith, Skill, Friend, Life, Odin, Gold, Shop, Inventory,
        StageTitle, Suppression, Back, Option, StagePrepareClose, UserInformationClose, FriendClose, FriendInfoClose, CharInfo, DaliyKey,
        ArenaKey, RaidKey, KayaKey, CharInfoTitle, Mail, FamePoint, Channel, ExpBar, TerritoryKey, PlunderKey,
        TitleBG, BuffUI, RealTimeRaidKey, CostumeStone, TitleOnly, btt_ancient_ticket, Count,
    }

    /// <summary>The town's own note of whether it has a profile or a menu open; the bar only keeps it.</summary>
    [NotContent]
    public bool a_bPenaltyCheck { get; set; } = true;

    /// <summary>Where screens put the icons of buffs.</summary>
    public SceneObject? a_vBuffUI => GetActiveOBJ(KQ_MenuObjects.BuffUI);

    public virtual SceneObject? GetActiveOBJ(KQ_MenuObjects eActiveOBJ) => m_vMenuObjects.At((int)eActiveOBJ);

    public virtual SceneObject? GetNewObject(KQ_MenuObjects eNewObject) => m_vNewObjects.At((int)eNewObject);

    public void SetNewObject(KQ_MenuObjects eNewObject, bool bEnable) => GetNewObject(eNewObject).OrNone()?.SetActive(bEnable);

    public void SetNewSkillMARK(bool bHasNEW, bool bNewAtOnce = false) => SetNewObject(KQ_MenuObjects.Skill, bHasNEW);

    public void SwitchCurrSceneMark(KQ_CurrnetSceneMark eMark)
    {
        m_vCurrentSceneMark.ShowOnly((int)eMark);
        for (var i = 0; i < m_vShortCutCollider?.Length; i++)
            m_vShortCutCollider[i].OrNone()?.Owner.Get<Button>().OrNone()?.Chosen = i == (int)eMark;
    }

    /// <summary>The shortcut of the open screen can't be pressed.</summary>
    public void SwitchShortCutButton(KQ_CurrnetSceneMark eMark)
    {
        for (var i = 0; i < m_vShortCutCollider?.Length; i++)
            m_vShortCutCollider[i].OrNone()?.Enabled = i != (int)eMark;
    }

    /// <summary>Says what the close button of a profile does.</summary>
    public void SetCharacterDetialInfoClose(IEnumerable<Callback?>? vCloseDelegates)
    {
        if (ButtonOf(KQ_MenuObjects.UserInformationClose).OrNone() is not { } vClose)
            return;

        vClose.Clicked.Clear();
        vClose.Clicked.AddRange(vCloseDelegates?.OfType<Callback>() ?? []);
    }

    public void CloseUserInfo()
    {
        if (Shows(KQ_MenuObjects.UserInformationClose))
            ButtonOf(KQ_MenuObjects.UserInformationClose).OrNone()?.Clicked.Run();
    }

    /// <summary>The mail button while it is shown.</summary>
    public SceneObject? GetMailTransform() => Shows(KQ_MenuObjects.Mail) ? GetActiveOBJ(KQ_MenuObjects.Mail) : null;

    public void OnOpenShopUpgradeStone() => OpenShopTab(KQ_ShopTabType.upgrade_stone, vScreen => vScreen.OpenShopAncientTicket());

    public void OnOpenShopLife() => OpenShopTab(KQ_ShopTabType.advpoint, vScreen => vScreen.OpenShopLife());

    [Free]
    public void OnOpenShopOdin() => OpenShopTab(KQ_ShopTabType.jewel, vScreen => vScreen.OpenShopOdin());

    public void OpenShopUpgradeStone() => Screen?.OpenShopUpgradeStone();

    public void OpenShopPackage(KQ_ShopBannerCtrl vCtrl) => Screen?.OpenShopPackage(vCtrl);

    public void OnOpenShop() => Screen?.OpenShopGear();

    public void OnOpenInventory() => Screen?.OpenInventory();

    public void OnOpenMissionPopup() => Screen?.OpenArchivePopup();

    public void OnOpenMail() => Screen?.OpenMail();

    public void OnOpenOptions() => Screen?.OpenOptionSettingMenu();

    public void OnChangeChannel() => Screen?.OpenChannelPopup();

    void ILiveView.Watch(ref Reading reading)
    {
        reading.Wealth();
        reading.Hero();
        reading.Add(Account.GetCharacterDB()?.a_bNewItem == true);
        reading.Add(KQ_MailMGR.a_inst.a_bNewMail);
        reading.Add(Account.a_bMissionArchive);
        reading.Add(KQ_ShopMGR.a_inst.HasGift);
        reading.Add(BackLeadsHome());
    }

    void ILiveView.Redraw()
    {
        ResetTopValue();
        ResetCharInfo();
        ResetNews();
        ResetBackSign();
    }

    protected override void OnCreate()
    {
        base.OnCreate();

        // It is this manager that recharges points and keys.
        _ = KQ_EventMGR.a_inst;
        ResetMenuStyle();
        if (m_eMenuType == KQ_MenuStyle.None && m_bPlainWithoutStyle)
            Show([KQ_MenuObjects.TitleBG, KQ_MenuObjects.Title, KQ_MenuObjects.Back]);

        ResetNews();
        ResetWealthK(m_vFamePointText, Account.a_lFame);
    }

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        ResetBackSign();
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        UpdateCharges();
        if (m_vRTDuelMessageBox.OrNone()?.Get<KQ_MessageBoxCtrl>().OrNone() is { } vBox)
            WaitForOpponent(vBox);
    }

    // Where it leads is known only when the scene has arrived. A screen may show another sign for an inner view of its own.
    private void ResetBackSign()
    {
        var bHome = BackLeadsHome();
        if (bHome != m_bBackLeadsHome)
            SetAncientButtonType(bHome);
        m_bBackLeadsHome = bHome;
    }

    private void ResetNews()
    {
        SetNewObject(KQ_MenuObjects.Inventory, Account.GetCharacterDB()?.a_bNewItem ?? false);
        SetNewObject(KQ_MenuObjects.Mail, KQ_MailMGR.a_inst.a_bNewMail);
        SetNewObject(KQ_MenuObjects.Achieve, Account.a_bMissionArchive);
        SetNewObject(KQ_MenuObjects.Shop, KQ_ShopMGR.a_inst.HasGift);
    }

    private static void OpenShopTab(KQ_ShopTabType eTab, Action<KQ_UIBase> onOpenShop)
    {
        if (Screen is KQ_ShopUI vShop)
            vShop.ResetTabType(eTab);
        else if (Screen is { } vScreen)
            onOpenShop(vScreen);
    }

    private bool Shows(KQ_MenuObjects eOBJ) => GetActiveOBJ(eOBJ).OrNone() is { Active: true };

    private Button? ButtonOf(KQ_MenuObjects eOBJ) => GetActiveOBJ(eOBJ).OrNone()?.Get<Button>();
}
