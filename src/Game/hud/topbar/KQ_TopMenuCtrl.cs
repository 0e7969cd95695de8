namespace Orvane.Game;

/// <summary>
/// Bar at the top of menu screens. To change its style, set <see cref="a_eMenuType"/> and call
/// <see cref="ResetMenuStyle"/>.
/// </summary>
public partial class KQ_TopMenuCtrl : KQ_Component, ILiveView
{
    /// <summary>Parts of the bar. The index is a <see cref="KQ_MenuObjects"/>.</summary>
    public SceneObject?[]? m_vMenuObjects;

    /// <summary>"New" badges on the buttons. The index is a <see cref="KQ_MenuObjects"/>.</summary>
    public SceneObject?[]? m_vNewObjects;

    /// <summary>Highlights on the shortcuts. The index is a <see cref="KQ_CurrnetSceneMark"/>.</summary>
    public SceneObject?[]? m_vCurrentSceneMark;

    /// <summary>Touch areas of the shortcuts. The index is a <see cref="KQ_CurrnetSceneMark"/>.</summary>
    public TouchArea?[]? m_vShortCutCollider;

    // Null before the first frame.
    private bool? m_bBackLeadsToTown;

    public enum KQ_MenuObjects
    {
        Title,
        Achieve,
        Smith,
        Skill,
        Friend,
        Life,
        Odin,
        Gold,
        Shop,
        Inventory,
        StageTitle,
        Suppression,
        Back,
        Option,
        StagePrepareClose,
        UserInformationClose,
        FriendClose,
        FriendInfoClose,
        CharInfo,
        DaliyKey,
        ArenaKey,
        RaidKey,
        KayaKey,
        CharInfoTitle,
        Mail,
        FamePoint,
        Channel,
        ExpBar,
        TerritoryKey,
        PlunderKey,
        TitleBG,
        BuffUI,
        RealTimeRaidKey,
        CostumeStone,
        TitleOnly,
        btt_ancient_ticket,
        Count,
    }

    /// <summary>True while the town has no menu open. Set by the town, and not used by the bar.</summary>
    [NotContent]
    public bool a_bPenaltyCheck { get; set; } = true;

    /// <summary>Parent for the buff icons.</summary>
    public SceneObject? a_vBuffUI => GetActiveOBJ(KQ_MenuObjects.BuffUI);

    public virtual SceneObject? GetActiveOBJ(KQ_MenuObjects eActiveOBJ) => m_vMenuObjects.At((int)eActiveOBJ);

    public virtual SceneObject? GetNewObject(KQ_MenuObjects eNewObject) => m_vNewObjects.At((int)eNewObject);

    public void SetNewObject(KQ_MenuObjects eNewObject, bool bEnable) => GetNewObject(eNewObject)?.SetActive(bEnable);

    public void SetNewSkillMARK(bool bHasNEW, bool bNewAtOnce = false) => SetNewObject(KQ_MenuObjects.Skill, bHasNEW);

    /// <summary>Highlights the shortcut of the current screen.</summary>
    public void SwitchCurrSceneMark(KQ_CurrnetSceneMark eMark)
    {
        m_vCurrentSceneMark.ShowOnly((int)eMark);
        var vAreas = m_vShortCutCollider ?? [];
        for (var i = 0; i < vAreas.Length; i++)
            vAreas.At(i)?.Owner.Get<Button>().OrNull()?.Chosen = i == (int)eMark;
    }

    /// <summary>Disables the shortcut of the current screen and enables the others.</summary>
    public void SwitchShortCutButton(KQ_CurrnetSceneMark eMark)
    {
        var vAreas = m_vShortCutCollider ?? [];
        for (var i = 0; i < vAreas.Length; i++)
            vAreas.At(i)?.Enabled = i != (int)eMark;
    }

    /// <summary>Sets the actions of the button that closes a profile.</summary>
    public void SetCharacterDetialInfoClose(IEnumerable<Callback?>? vCloseDelegates)
    {
        if (ButtonOf(KQ_MenuObjects.UserInformationClose) is not { } vButton)
            return;

        vButton.Clicked.Clear();
        vButton.Clicked.AddRange(vCloseDelegates?.OfType<Callback>() ?? []);
    }

    /// <summary>Closes the profile if one is open.</summary>
    public void CloseUserInfo()
    {
        if (IsPartShown(KQ_MenuObjects.UserInformationClose))
            ButtonOf(KQ_MenuObjects.UserInformationClose)?.Clicked.Run();
    }

    /// <summary>Returns the mail button, or null if it is hidden.</summary>
    public SceneObject? GetMailTransform() =>
        IsPartShown(KQ_MenuObjects.Mail) ? GetActiveOBJ(KQ_MenuObjects.Mail) : null;

    public void OnOpenShopUpgradeStone() =>
        OpenShopTab(KQ_ShopTabType.upgrade_stone, vScreen => vScreen.OpenShopUpgradeStone());

    public void OnOpenShopLife() => OpenShopTab(KQ_ShopTabType.advpoint, vScreen => vScreen.OpenShopLife());

    public void OnOpenShopOdin() => OpenShopTab(KQ_ShopTabType.jewel, vScreen => vScreen.OpenShopOdin());

    public void OpenShopUpgradeStone() => CurrentScreen?.OpenShopUpgradeStone();

    public void OpenShopPackage(KQ_ShopBannerCtrl vCtrl) => CurrentScreen?.OpenShopPackage(vCtrl);

    public void OnOpenShop() => CurrentScreen?.OpenShopGear();

    public void OnOpenInventory() => CurrentScreen?.OpenInventory();

    public void OnOpenMissionPopup() => CurrentScreen?.OpenArchivePopup();

    public void OnOpenMail() => CurrentScreen?.OpenMail();

    public void OnOpenOptions() => CurrentScreen?.OpenOptionSettingMenu();

    public void OnChangeChannel() => CurrentScreen?.OpenChannelPopup();

    void ILiveView.AddShownValues(ref StateHash hash)
    {
        hash.AddWealth();
        hash.AddHero();
        hash.Add(Account.GetCharacterDB()?.a_bNewItem == true);
        hash.Add(KQ_MailMGR.a_inst.a_bNewMail);
        hash.Add(Account.a_bMissionArchive);
        hash.Add(BackLeadsToTown());
    }

    void ILiveView.Redraw()
    {
        ResetTopValue();
        ResetCharInfo();
        UpdateNewBadges();
        UpdateBackIcon();
    }

    /// <summary>Shows the parts that the screen's style needs: titles, amounts and buttons.</summary>
    protected override void OnCreate()
    {
        base.OnCreate();

        // The first access creates the event manager, which recharges points and keys.
        _ = KQ_EventMGR.a_inst;
        ResetMenuStyle();
        if (m_eMenuType == KQ_MenuStyle.None && m_bShowTitleWithoutStyle)
        {
            SetPartActive(KQ_MenuObjects.TitleBG, true);
            SetPartActive(KQ_MenuObjects.Title, true);
            SetPartActive(KQ_MenuObjects.Back, true);
        }

        UpdateNewBadges();
    }

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        UpdateBackIcon();
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        UpdateCharges();
        UpdateDuelCountdown();
    }

    private void UpdateBackIcon()
    {
        // If nothing has changed, keep the icon: the screen may have set a different one for its current view.
        var bToTown = BackLeadsToTown();
        if (bToTown == m_bBackLeadsToTown)
            return;

        m_bBackLeadsToTown = bToTown;
        SetAncientButtonType(bHome: bToTown);
    }

    private void UpdateNewBadges()
    {
        SetNewObject(KQ_MenuObjects.Inventory, Account.GetCharacterDB()?.a_bNewItem ?? false);
        SetNewObject(KQ_MenuObjects.Mail, KQ_MailMGR.a_inst.a_bNewMail);
        SetNewObject(KQ_MenuObjects.Achieve, Account.a_bMissionArchive);
    }

    /// <summary>Switches to the tab if the shop is open. Otherwise calls <paramref name="onOpenShop"/>.</summary>
    private static void OpenShopTab(KQ_ShopTabType eTab, Action<KQ_UIBase> onOpenShop)
    {
        if (CurrentScreen is KQ_ShopUI vShop)
            vShop.ResetTabType(eTab);
        else if (CurrentScreen is { } vScreen)
            onOpenShop(vScreen);
    }

    private bool IsPartShown(KQ_MenuObjects ePart) => GetActiveOBJ(ePart) is { Active: true };

    private void SetPartActive(KQ_MenuObjects ePart, bool bActive) => GetActiveOBJ(ePart)?.SetActive(bActive);

    private Button? ButtonOf(KQ_MenuObjects ePart) => GetActiveOBJ(ePart)?.Get<Button>().OrNull();
}
