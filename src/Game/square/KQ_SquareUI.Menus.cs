using static Orvane.Game.KQ_Constant;
using static Orvane.Game.KQ_NpcPrepareMenu;

namespace Orvane.Game;

// Menus of the modes, such as the arena. They are created with the town, and only one is shown at a time.
public partial class KQ_SquareUI
{
    // Style of the top bar for each menu. The index is a KQ_NpcPrepareMenu.
    private static readonly IReadOnlyList<KQ_MenuStyle> StyleOfMenu =
    [
        KQ_MenuStyle.SubjugatePrepare,
        KQ_MenuStyle.BattlefieldPrepare,
        KQ_MenuStyle.DaliyDungeonPrepare,
        KQ_MenuStyle.KayaPrepare,
        KQ_MenuStyle.RaidDungeonPrepare,
        KQ_MenuStyle.ArenaPrepare,
    ];

    // The index is a KQ_NpcPrepareMenu.
    private readonly SceneObject?[] m_vPopupMenus = new SceneObject?[(int)Count];

    /// <summary>The menu that is shown, or null.</summary>
    private KQ_NpcPrepareMenu? ShownMenu
    {
        get
        {
            for (var eMenu = Subjugate; eMenu < Count; eMenu++)
            {
                if (GetPopupMenu(eMenu).OrNull() is { Active: true })
                    return eMenu;
            }

            return null;
        }
    }

    public SceneObject? GetPopupMenu(KQ_NpcPrepareMenu eMenu) => m_vPopupMenus.At((int)eMenu);

    public void DayDungeonPrepareBegin() =>
        OpenMenu<KQ_DayDungeonCtrl>(Dayli).OrNull()?.Init(CallbackTo(nameof(DayDungeonPrepareEnd)));

    public override void RaidPrepareBegin() =>
        OpenMenu<KQ_RaidPrepareCtrl>(Raid).OrNull()?.ResetScreen(CallbackTo(nameof(RaidPrepareEnd)));

    public void KayaPrepareBegin() => OpenMenu<KQ_KayaPrepareCtrl>(Kaya).OrNull()?.Init();

    public void SubjugatePrepareBegin() =>
        OpenMenu<KQ_SubjugatePrepareCtrl>(Subjugate)
            .OrNull()
            ?.ResetSubjugatePrepare(CallbackTo(nameof(SubjugatePrepareEnd)));

    public void BattlefieldPrepareBegin() =>
        OpenMenu<KQ_BattlefieldPrepareCtrl>(Battlefield).OrNull()?.ResetBattlefieldPrepare();

    /// <summary>Opens the arena's menu and loads the player's matches.</summary>
    public void ArenaPrepareBegin()
    {
        var vMenu = OpenMenu<KQ_ArenaPrepareSubCtrl>(Arena).OrNull();
        var vHero = Account.GetCharacterDB();
        if (vMenu == null || vHero == null)
            return;

        vMenu.InitRequestArenaDATA(m_vMainChar, CallbackTo(nameof(ArenaPrepareEnd)));
        Start(Account.DoAPI_1VS1ARENA_INFO(Account.a_lSerialNO, vHero.a_lSerialNO, onFinish: null));
    }

    public void DayDungeonPrepareEnd() => CloseMenu(Dayli);

    public void RaidPrepareEnd() => CloseMenu(Raid);

    public void KayaPrepareEnd() => CloseMenu(Kaya);

    public void SubjugatePrepareEnd() => CloseMenu(Subjugate);

    public void BattlefieldPrepareEnd() => CloseMenu(Battlefield);

    public void ArenaPrepareEnd() => CloseMenu(Arena);

    /// <summary>Returns whether the player is waiting for an opponent in the open menu of the arena.</summary>
    public bool CheckArenaMatching() =>
        MenuOf<KQ_ArenaPrepareSubCtrl>(Arena).OrNull() is { Owner.Active: true } vMenu && vMenu.IsMatching();

    public virtual void ArenaMatchingResult(CS_PVP_ACK vMSG) => ArenaMatching.Current?.ArenaMatchResult(vMSG);

    /// <summary>Creates all menus and hides them.</summary>
    private void CreateMenus()
    {
        CreateMenu<KQ_SubjugatePrepareCtrl>(Subjugate, m_strSubjugateionPreparePopup);
        CreateMenu<KQ_BattlefieldPrepareCtrl>(Battlefield, m_strBattlefieldPreparePopup);
        CreateMenu<KQ_DayDungeonCtrl>(Dayli, m_strDayDungeonPreparePopup);
        CreateMenu<KQ_KayaPrepareCtrl>(Kaya, m_strKayaPreparePopup);
        CreateMenu<KQ_RaidPrepareCtrl>(Raid, m_strRaidPreparePopup);
        CreateMenu<KQ_ArenaPrepareSubCtrl>(Arena, m_strArenaPreparePopup_01);
    }

    private void CreateMenu<T>(KQ_NpcPrepareMenu eMenu, string strTemplate)
        where T : Component
    {
        var vMenu = AddItem<T>(strTemplate, m_vRootUI).OrNull()?.Owner;
        m_vPopupMenus[(int)eMenu] = vMenu;
        vMenu.OrNull()?.SetActive(false);
    }

    /// <summary>Creates a callback to a method of this screen.</summary>
    private Callback? CallbackTo(string strOperation) => CreateEventDelegate(this, strOperation);

    private T? MenuOf<T>(KQ_NpcPrepareMenu eMenu)
        where T : Component => GetPopupMenu(eMenu).OrNull()?.Get<T>().OrNull();

    /// <summary>
    /// Shows a menu and returns its controller. Returns null if another menu cannot be closed now. So the arena's menu
    /// stays open while a message covers it.
    /// </summary>
    private T? OpenMenu<T>(KQ_NpcPrepareMenu eMenu)
        where T : Component
    {
        var vCtrl = MenuOf<T>(eMenu).OrNull();
        if (vCtrl == null)
            return null;

        if (ShownMenu is { } eOther && eOther != eMenu)
        {
            LeaveMenu(eOther);
            if (ShownMenu != null)
                return null;
        }

        StopWalking();
        vCtrl.Owner.SetActive(true);
        UpdateTownForMenu();
        return vCtrl;
    }

    private void CloseMenu(KQ_NpcPrepareMenu eMenu)
    {
        GetPopupMenu(eMenu).OrNull()?.SetActive(false);
        UpdateTownForMenu();
    }

    /// <summary>
    /// Sets the top bar for the menu that is shown, or for the town without a menu. Clicks reach the town only if no
    /// menu covers it.
    /// </summary>
    private void UpdateTownForMenu()
    {
        var eMenu = ShownMenu;
        SetBarStyle(eMenu == null ? KQ_MenuStyle.Lobby : StyleOfMenu[(int)eMenu]);
        a_vTopMenu.OrNull()?.a_bPenaltyCheck = eMenu == null;
        m_vUserRaycastCtrl.OrNull()?.enable = eMenu is null or Subjugate;
    }

    /// <summary>Closes a menu in the same way as its own close button.</summary>
    private void LeaveMenu(KQ_NpcPrepareMenu eMenu)
    {
        // The menu has only one of these controllers. For the others, MenuOf returns null.
        MenuOf<KQ_ArenaPrepareSubCtrl>(eMenu).OrNull()?.OnClose();
        MenuOf<KQ_RaidPrepareCtrl>(eMenu).OrNull()?.DoCloseRaidPrepare();
        MenuOf<KQ_DayDungeonCtrl>(eMenu).OrNull()?.OnButtonClose();
        MenuOf<KQ_KayaPrepareCtrl>(eMenu).OrNull()?.OnClickExit();
        MenuOf<KQ_BattlefieldPrepareCtrl>(eMenu).OrNull()?.CloseBattlefieldPrepare();
        MenuOf<KQ_SubjugatePrepareCtrl>(eMenu).OrNull()?.CloseSuppressionPrepare();
    }
}
