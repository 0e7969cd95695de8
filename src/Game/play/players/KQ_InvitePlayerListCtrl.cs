namespace Orvane.Game;

/// <summary>List of the players who can be invited into the running stage.</summary>
public class KQ_InvitePlayerListCtrl : KQ_SimpleComp, ILiveView
{
    [Needed]
    public Grid? m_vGrid;

    [Needed]
    public ScrollView? m_vScrollView;

    /// <summary>Shown if nobody can be invited.</summary>
    public SceneObject? m_vEmpty;

    // Accounts that the player has invited since the list was opened.
    private readonly HashSet<long> m_vInvited = [];

    // Players that the list shows now, or null before the first reply.
    private List<(long, KQ_MercenaryType)>? m_vListed;
    private KQ_MercenaryType m_eKind;

    public void AddShownValues(ref StateHash hash) => hash.AddTownRefreshTime();

    /// <summary>Asks the room again for the players who can be invited.</summary>
    public void Redraw()
    {
        if (m_eKind != KQ_MercenaryType.None)
            CheckSession(GROUP_TYPE.GAME_ROOM)?.SendCS_INVITELIST_REQ(m_eKind);
    }

    /// <summary>Empties the list, and asks the room for players of a certain kind.</summary>
    public void ResetCtrl(KQ_MercenaryType eKind)
    {
        m_eKind = eKind;
        m_vListed = null;
        m_vInvited.Clear();
        KQ_UIBase.a_vCurrentUI.OrNull()?.DestroyGridChild(m_vGrid);
        m_vScrollView.OrNull()?.ResetToStart();
        m_vEmpty.OrNull()?.SetActive(false);
        Redraw();
    }

    /// <summary>
    /// Called when the room has sent the players who can be invited. Builds the list again if somebody has come or
    /// gone.
    /// </summary>
    public virtual void OnCS_INVITELIST_ACK(CS_INVITELIST_ACK vMSG)
    {
        if (KQ_UIBase.a_vCurrentUI.OrNull() is not { } vScreen)
            return;

        // If the players are the same, their entries stay. New entries would lose a click that has just begun.
        var vPlayers = KQ_InviteListData.AllOf(vMSG);
        var vNewList = vPlayers.ConvertAll(vPlayer => (vPlayer.a_lAccNo, vPlayer.a_eMercenaryType));
        if (m_vListed?.SequenceEqual(vNewList) == true)
            return;

        m_vListed = vNewList;

        // Forgets the invitations of players who are no longer in the list, for example because they have joined the
        // stage. If they leave it, they can be invited again.
        m_vInvited.IntersectWith(vPlayers.Select(vPlayer => vPlayer.a_lAccNo));

        // Only battlefields ask for the type Community. Nobody is a mercenary there.
        var bShowsMercenaries = vMSG.btType != (byte)KQ_MercenaryType.Community;
        CreateEntries(vScreen, vPlayers, bShowsMercenaries);

        // If the list has become shorter, this scrolls back to its new end.
        m_vScrollView!.ScrollTo(m_vScrollView.Offset);
    }

    private void CreateEntries(KQ_UIBase vScreen, List<KQ_InviteListData> vPlayers, bool bShowsMercenaries)
    {
        vScreen.DestroyGridChild(m_vGrid);
        foreach (var vPlayer in vPlayers)
        {
            var vEntry = vScreen.AddItem<KQ_FieldPlayerListItemCtrl>(
                KQ_Constant.m_strFieldPlayerListItem,
                m_vGrid!.Owner
            );
            vEntry.OrNull()?.InitInviteITEM(vPlayer, bShowsMercenaries, m_vInvited);
        }

        m_vEmpty.OrNull()?.SetActive(vPlayers.Count == 0);
        m_vGrid!.RepositionNow();
    }
}

public partial struct StateHash
{
    private const double SecondsBetweenRequests = 5;

    /// <summary>
    /// Redraws a list of players in town every few seconds. Only the room knows who is there, so the list has to ask it
    /// each time.
    /// </summary>
    public void AddTownRefreshTime() => Add((long)(Account.a_dServerSeconds / SecondsBetweenRequests));
}

/// <summary>A player who can be invited.</summary>
public class KQ_InviteListData
{
    public KQ_InviteListData() { }

    /// <summary>Reads one player from the lists of the room's reply.</summary>
    public KQ_InviteListData(CS_INVITELIST_ACK vMSG, int iIndex)
    {
        a_lAccNo = vMSG.lAccNo[iIndex];
        a_strName = vMSG.strName[iIndex];
        a_eClassType = (KQ_ClassType)vMSG.btClass[iIndex];
        a_iLevel = KQ_LevelData.ExpToLevelData(vMSG.lExp[iIndex])?.a_iLevel ?? 0;
        a_iBattleLevel = vMSG.iBattleLevel[iIndex];
        a_iGameDB = vMSG.iGameDB[iIndex];
        a_eMercenaryType = (KQ_MercenaryType)vMSG.btMercenaryType[iIndex];
        a_eRelationType = (KQ_MercenaryType)vMSG.btRelation[iIndex];
    }

    public long a_lAccNo { get; set; }
    public string a_strName { get; set; } = "";
    public KQ_ClassType a_eClassType { get; set; }
    public int a_iLevel { get; set; }
    public int a_iBattleLevel { get; set; }
    public KQ_MercenaryType a_eMercenaryType { get; set; }
    public int a_iGameDB { get; set; }
    public KQ_MercenaryType a_eRelationType { get; set; }

    /// <summary>
    /// Reads all players of the room's reply. If its lists differ in length, the shortest one counts.
    /// </summary>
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

    /// <summary>
    /// Text key that says whether the player is a mercenary, or what connects them with the player who invites.
    /// </summary>
    public string GetMercenaryText() =>
        a_eMercenaryType != KQ_MercenaryType.None ? "text_key_mercenary" : GetRelationText();

    /// <summary>
    /// Text key for what connects the player with the one who invites, such as friendship or the guild.
    /// </summary>
    public string GetRelationText() =>
        a_eRelationType switch
        {
            KQ_MercenaryType.Friend => "text_key_friend",
            KQ_MercenaryType.Guild => "text_key_ui_lobby_guild",
            KQ_MercenaryType.Public => "text_key_mercenary",
            _ => "text_key_none",
        };
}
