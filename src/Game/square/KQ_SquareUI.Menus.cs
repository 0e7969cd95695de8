using static Orvane.Game.KQ_Constant;
using static Orvane.Game.KQ_NpcPrepareMenu;

namespace Orvane.Game;

// The menus of the contents. They are made once, and shown one at a time under the bar's matching style.
public partial class KQ_SquareUI
{
    private static readonly IReadOnlyList<KQ_MenuStyle> StyleOfMenu =
    [
        KQ_MenuStyle.SubjugatePrepare,
        KQ_MenuStyle.BattlefieldPrepare,
        KQ_MenuStyle.DaliyDungeonPrepare,
        KQ_MenuStyle.KayaPrepare,
        KQ_MenuStyle.RaidDungeonPrepare,
        KQ_MenuStyle.ArenaPrepare,
    ];

    private readonly SceneObject?[] m_vPopupMenus = new SceneObject?[(int)Count];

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
        BeginMenu<KQ_DayDungeonCtrl>(Dayli).OrNull()?.Init(OnClose(nameof(DayDungeonPrepareEnd)));

    public override void RaidPrepareBegin() =>
        BeginMenu<KQ_RaidPrepareCtrl>(Raid).OrNull()?.ResetScreen(OnClose(nameof(RaidPrepareEnd)));

    public void KayaPrepareBegin() => BeginMenu<KQ_KayaPrepareCtrl>(Kaya).OrNull()?.Init();

    public void SubjugatePrepareBegin() =>
        BeginMenu<KQ_SubjugatePrepareCtrl>(Subjugate)
            .OrNull()
            ?.ResetSubjugatePrepare(OnClose(nameof(SubjugatePrepareEnd)));

    public void BattlefieldPrepareBegin() =>
        BeginMenu<KQ_BattlefieldPrepareCtrl>(Battlefield).OrNull()?.ResetBattlefieldPrepare();

    public void ArenaPrepareBegin()
    {
        if (
            BeginMenu<KQ_ArenaPrepareSubCtrl>(Arena).OrNull() is not { } vMenu
            || Account.GetCharacterDB() is not { } vHero
        )
        {
            return;
        }

        vMenu.InitRequestArenaDATA(m_vMainChar, OnClose(nameof(ArenaPrepareEnd)));
        Start(Account.DoAPI_1VS1ARENA_INFO(Account.a_lSerialNO, vHero.a_lSerialNO, null));
    }

    public void DayDungeonPrepareEnd() => EndMenu(Dayli);

    public void RaidPrepareEnd() => EndMenu(Raid);

    public void KayaPrepareEnd() => EndMenu(Kaya);

    public void SubjugatePrepareEnd() => EndMenu(Subjugate);

    public void BattlefieldPrepareEnd() => EndMenu(Battlefield);

    public void ArenaPrepareEnd() => EndMenu(Arena);

    /// <summary>Also behind a closed menu.</summary>
    public bool CheckArenaMatching() => KQ_ArenaPrepareSubCtrl.Current.OrNull()?.IsMatching() == true;

    public virtual void ArenaMatchingResult(CS_PVP_ACK vMSG) => ArenaMatching.Current?.ArenaMatchResult(vMSG);

    private void CreateMenus()
    {
        Keep(Subjugate, AddItem<KQ_SubjugatePrepareCtrl>(m_strSubjugateionPreparePopup, m_vRootUI));
        Keep(Battlefield, AddItem<KQ_BattlefieldPrepareCtrl>(m_strBattlefieldPreparePopup, m_vRootUI));
        Keep(Dayli, AddItem<KQ_DayDungeonCtrl>(m_strDayDungeonPreparePopup, m_vRootUI));
        Keep(Kaya, AddItem<KQ_KayaPrepareCtrl>(m_strKayaPreparePopup, m_vRootUI));
        Keep(Raid, AddItem<KQ_RaidPrepareCtrl>(m_strRaidPreparePopup, m_vRootUI));
        Keep(Arena, AddItem<KQ_ArenaPrepareSubCtrl>(m_strArenaPreparePopup_01, m_vRootUI));

        void Keep(KQ_NpcPrepareMenu eMenu, Component? vCtrl) =>
            (m_vPopupMenus[(int)eMenu] = vCtrl.OrNull()?.Owner).OrNull()?.SetActive(false);
    }

    private Callback? OnClose(string strOperation) => CreateEventDelegate(this, strOperation);

    private T? MenuOf<T>(KQ_NpcPrepareMenu eMenu)
        where T : Component => GetPopupMenu(eMenu).OrNull()?.Get<T>().OrNull();

    /// <summary>Shows the menu and gives its controller. Without one, all stays as it is.</summary>
    private T? BeginMenu<T>(KQ_NpcPrepareMenu eMenu)
        where T : Component
    {
        if (MenuOf<T>(eMenu).OrNull() is not { } vCtrl)
            return null;

        if (ShownMenu is { } eOther && eOther != eMenu)
        {
            // A menu may refuse to go, as the arena's does while a message lies over it.
            LeaveMenu(eOther);
            if (ShownMenu != null)
                return null;
        }

        StopWalking();
        vCtrl.Owner.SetActive(true);
        FitToMenu();
        return vCtrl;
    }

    private void EndMenu(KQ_NpcPrepareMenu eMenu)
    {
        GetPopupMenu(eMenu).OrNull()?.SetActive(false);
        FitToMenu();
    }

    /// <summary>Sets bar and touch layer for the menu that is shown, or for the open square.</summary>
    private void FitToMenu()
    {
        var eMenu = ShownMenu;
        SetBarStyle(eMenu == null ? KQ_MenuStyle.Lobby : StyleOfMenu[(int)eMenu]);
        a_vTopMenu.OrNull()?.a_bPenaltyCheck = eMenu == null;
        m_vUserRaycastCtrl.OrNull()?.enable = eMenu is null or Subjugate;
    }

    /// <summary>As its own close button would.</summary>
    private void LeaveMenu(KQ_NpcPrepareMenu eMenu)
    {
        MenuOf<KQ_ArenaPrepareSubCtrl>(eMenu).OrNull()?.OnClose();
        MenuOf<KQ_RaidPrepareCtrl>(eMenu).OrNull()?.DoCloseRaidPrepare();
        MenuOf<KQ_DayDungeonCtrl>(eMenu).OrNull()?.OnButtonClose();
        MenuOf<KQ_KayaPrepareCtrl>(eMenu).OrNull()?.OnClickExit();
        MenuOf<KQ_BattlefieldPrepareCtrl>(eMenu).OrNull()?.CloseBattlefieldPrepare();
        MenuOf<KQ_SubjugatePrepareCtrl>(eMenu).OrNull()?.CloseSuppressionPrepare();
    }
}
