namespace Orvane.Game;

/// <summary>Those who can be invited into the running battle.</summary>
public class KQ_InvitePlayerListCtrl : KQ_SimpleComp, ILiveView
{
    [Needed]
    public Grid? m_vGrid;

    [Needed]
    public ScrollView? m_vScrollView;

    /// <summary>Shown when the answer names nobody.</summary>
    public SceneObject? m_vEmpty;

    private readonly HashSet<long> m_vInvited = [];
    private List<(long, KQ_MercenaryType)>? m_vListed;
    private KQ_MercenaryType m_eKind;

    public void AddShownValues(ref StateHash hash) => hash.AddTownRefreshTime();

    public void Redraw()
    {
        if (m_eKind != KQ_MercenaryType.None)
            CheckSession(GROUP_TYPE.GAME_ROOM)?.SendCS_INVITELIST_REQ(m_eKind);
    }

    /// <summary>Asks anew; the list is empty until the answer comes.</summary>
    public void ResetCtrl(KQ_MercenaryType eKind)
    {
        (m_eKind, m_vListed) = (eKind, null);
        m_vInvited.Clear();
        KQ_UIBase.a_vCurrentUI.OrNull()?.DestroyGridChild(m_vGrid);
        m_vScrollView.OrNull()?.ResetToStart();
        m_vEmpty.OrNull()?.SetActive(false);
        Redraw();
    }

    public virtual void OnCS_INVITELIST_ACK(CS_INVITELIST_ACK vMSG)
    {
        if (KQ_UIBase.a_vCurrentUI.OrNull() is not { } vScreen)
            return;

        // While nobody has come or gone, the rows stay under the pointer.
        var vPlayers = KQ_InviteListData.AllOf(vMSG);
        var vListed = vPlayers.ConvertAll(vOne => (vOne.a_lAccNo, vOne.a_eMercenaryType));
        if (m_vListed?.SequenceEqual(vListed) == true)
            return;

        m_vListed = vListed;

        // Whoever has come, and leaves again, can be asked like anybody else.
        m_vInvited.IntersectWith(vPlayers.Select(vOne => vOne.a_lAccNo));
        vScreen.DestroyGridChild(m_vGrid);
        foreach (var vPlayer in vPlayers)
        {
            vScreen
                .AddItem<KQ_FieldPlayerListItemCtrl>(KQ_Constant.m_strFieldPlayerListItem, m_vGrid!.Owner)
                .OrNull()
                ?.InitInviteITEM(vPlayer, vMSG.btType != (byte)KQ_MercenaryType.Community, m_vInvited);
        }

        m_vEmpty.OrNull()?.SetActive(vPlayers.Count == 0);
        m_vGrid!.RepositionNow();
        m_vScrollView!.ScrollTo(m_vScrollView.Offset);
    }
}

public partial struct StateHash
{
    private const double SecondsBetweenLooks = 5;

    /// <summary>Only the room knows who is in town, so a list of them asks it every few seconds.</summary>
    public void AddTownRefreshTime() => Add((long)(Account.a_dServerSeconds / SecondsBetweenLooks));
}

/// <summary>One player who can be invited.</summary>
public class KQ_InviteListData
{
    public KQ_InviteListData() { }

    public KQ_InviteListData(CS_INVITELIST_ACK vMSG, int iIndex)
    {
        (a_lAccNo, a_strName, a_eClassType) = (
            vMSG.lAccNo[iIndex],
            vMSG.strName[iIndex],
            (KQ_ClassType)vMSG.btClass[iIndex]
        );
        a_iLevel = KQ_LevelData.ExpToLevelData(vMSG.lExp[iIndex])?.a_iLevel ?? 0;
        (a_iBattleLevel, a_iGameDB) = (vMSG.iBattleLevel[iIndex], vMSG.iGameDB[iIndex]);
        (a_eMercenaryType, a_eRelationType) = (
            (KQ_MercenaryType)vMSG.btMercenaryType[iIndex],
            (KQ_MercenaryType)vMSG.btRelation[iIndex]
        );
    }

    public long a_lAccNo { get; set; }
    public string a_strName { get; set; } = "";
    public KQ_ClassType a_eClassType { get; set; }
    public int a_iLevel { get; set; }
    public int a_iBattleLevel { get; set; }
    public KQ_MercenaryType a_eMercenaryType { get; set; }
    public int a_iGameDB { get; set; }
    public KQ_MercenaryType a_eRelationType { get; set; }

    /// <summary>As many as the answer's shortest list holds.</summary>
    public static List<KQ_InviteListData> AllOf(CS_INVITELIST_ACK vMSG)
    {
        int[] vLengths =
        [
            vMSG.lAccNo.Count,
            vMSG.strName.Count,
            vMSG.btClass.Count,
            vMSG.lExp.Count,
            vMSG.iBattleLevel.Count,
            vMSG.btMercenaryType.Count,
            vMSG.iGameDB.Count,
            vMSG.btRelation.Count,
        ];
        return [.. Enumerable.Range(0, vLengths.Min()).Select(i => new KQ_InviteListData(vMSG, i))];
    }

    public string GetMercenaryText() =>
        a_eMercenaryType != KQ_MercenaryType.None ? "text_key_mercenary" : GetRelationText();

    public string GetRelationText() =>
        a_eRelationType switch
        {
            KQ_MercenaryType.Friend => "text_key_friend",
            KQ_MercenaryType.Guild => "text_key_ui_lobby_guild",
            KQ_MercenaryType.Public => "text_key_mercenary",
            _ => "text_key_none",
        };
}
