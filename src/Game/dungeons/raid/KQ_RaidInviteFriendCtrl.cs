namespace Orvane.Game;

/// <summary>Kinds of raid companions: a friend's hero, another hero of the player, or a helper.</summary>
public enum KQ_FriendItemType
{
    friend,
    mine,
    basicbot,
}

/// <summary>
/// List of possible companions for a raid: the player's other heroes, the helpers and the player's friends. The most
/// experienced are first.
/// </summary>
public class KQ_RaidInviteFriendCtrl : KQ_SimpleComp
{
    [Needed]
    public KQ_RaidPrepareCtrl m_vParent = null!;

    [Needed]
    public TextField m_vInput = null!;

    [Needed]
    public ListView m_vList = null!;

    private List<Candidate> m_vCandidates = [];

    /// <summary>The two classes that the player's hero does not have.</summary>
    public static IEnumerable<KQ_ClassType> OtherClasses =>
        new[] { KQ_ClassType.burster, KQ_ClassType.saber, KQ_ClassType.blade }.Where(eClass =>
            (int)eClass != Account.a_btSlotIndex + 1
        );

    /// <summary>Shows the heroes and helpers at once, and adds the friends when they have been loaded.</summary>
    public void ResetFriendList()
    {
        ResetInput("");
        DoEntryFriend(null);
        KQ_UIBase
            .a_vCurrentUI.OrNull()
            ?.Start(Account.DoAPI_LOAD_FRIEND_GAME(null, CreateEventDelegate(this, nameof(DoEntryFriend), [null])));
    }

    /// <summary>Lists everybody who is not in the party yet.</summary>
    public void DoEntryFriend(KQ_FriendInfo[]? vFriends)
    {
        m_vCandidates =
        [
            .. EntryMyCharacter(),
            .. EntryRaidBasicBOT(),
            .. (vFriends ?? []).Select(vFriend => new Candidate(vFriend, KQ_FriendItemType.friend, Along: null)),
        ];
        DoRemoveAlreadySelect();
        SortFriendList();
        ShowCandidates(m_vCandidates);
    }

    /// <summary>
    /// Shows only the candidates with the name in the search field. Without a name, loads the whole list again.
    /// </summary>
    public void DoSearchFriend()
    {
        string strName = m_vInput.Text;
        if (strName == Account.a_strNickName)
        {
            RejectSearch("text_key_ui_cant_find_myname");
            return;
        }

        if (strName == "")
        {
            ResetFriendList();
            return;
        }

        var vFound = m_vCandidates.FindAll(vCandidate => vCandidate.Info.a_strFriendName == strName);
        bool bNobodyFound = vFound.Count == 0;
        ShowCandidates(bNobodyFound ? m_vCandidates : vFound);
        if (bNobodyFound)
            RejectSearch("text_key_ui_impossible_by_this_name");
    }

    public void ResetInput(string strText) => m_vInput.Text = strText;

    /// <summary>
    /// Puts a candidate into the party slot that the player has selected, or shows the candidate's profile. A friend's
    /// hero is loaded first.
    /// </summary>
    /// <param name="bInvite">True for the party slot, false for the profile.</param>
    public void ChooseCandidate(Candidate vCandidate, bool bInvite)
    {
        if (vCandidate.Along != null)
            InviteOrShowProfile(vCandidate.Along, bInvite);
        else
            LoadFriend(vCandidate.Info, bInvite);
    }

    private void LoadFriend(KQ_FriendInfo vFriend, bool bInvite)
    {
        // The reply replaces the values of HeroToLoad by those of the friend's hero.
        object?[] vValues = [.. KQ_AccountCtrl.HeroToLoad, vFriend.a_strFriendName, bInvite];
        var onLoaded = CreateEventDelegate(this, nameof(OnFriendLoaded), vValues);
        var vCall = Account.DoAPI_FRIENDDETAILINFO(vFriend.a_lFriendAccNo, vFriend.a_iGameDB, onLoaded);
        KQ_UIBase.a_vCurrentUI.OrNull()?.Start(vCall);
    }

    /// <summary>Invites a friend's hero or shows the profile, when the hero has been loaded.</summary>
    public void OnFriendLoaded(
        KQ_GearItem?[]? vGEARs,
        KQ_CharSkillBase?[]? vSKILLs,
        KQ_CostumeItem?[]? vCOSTUMEs,
        KQ_AncientForce?[]? vANCIENTs,
        long lExp,
        byte btClass,
        string strGuildName,
        int iGuildSymbolID,
        KQ_GearSetType eGearSet,
        string strName,
        bool bInvite
    ) =>
        InviteOrShowProfile(
            new(
                vGEARs,
                vSKILLs,
                vCOSTUMEs,
                vANCIENTs,
                lExp,
                eGearSet,
                (KQ_ClassType)btClass,
                strName,
                strGuildName,
                iGuildSymbolID
            ),
            bInvite
        );

    private static IEnumerable<Candidate> EntryMyCharacter() =>
        from eClass in OtherClasses
        let vRecord = Account.GetCharDB((byte)(eClass - 1))
        where vRecord != null && vRecord.a_lSerialNO != 0
        select Candidate.Create(KQ_RaidAlong.Own(vRecord), KQ_FriendItemType.mine);

    private static IEnumerable<Candidate> EntryRaidBasicBOT() =>
        OtherClasses
            .Select(KQ_RaidAlong.Helper)
            .OfType<KQ_RaidAlong>()
            .Select(vBot => Candidate.Create(vBot, KQ_FriendItemType.basicbot));

    /// <summary>Puts a hero into the selected party slot, or shows the hero's profile in the town.</summary>
    private void InviteOrShowProfile(KQ_RaidAlong vAlong, bool bInvite)
    {
        if (bInvite)
            m_vParent.SettingBotInfo(vAlong);
        else if (KQ_UIBase.a_vCurrentUI.OrNull() is KQ_SquareUI vTown)
            ShowProfile(vTown, vAlong);
    }

    private void ShowProfile(KQ_SquareUI vTown, KQ_RaidAlong vAlong)
    {
        // The profile changes the skills that it shows, but the real hero must keep theirs.
        var vShown = vAlong.Copy();
        vTown.ShowUserInfo(
            vShown.a_vITEMs,
            vShown.a_vSKILLs,
            vShown.a_vCOSTUMEs,
            vShown.a_vANCIENTs,
            vShown.a_lExp,
            vShown.a_strNickName,
            vShown.a_strGuildName,
            vShown.a_iGuildSymbolID,
            vShown.a_eGearSet,
            vShown.a_eClassType,
            KQ_MenuStyle.RaidDungeonClose,
            // No button for friend requests: a helper may have the same name as a real player, who would get the
            // request.
            bShowAction: false,
            m_vParent.Owner
        );
    }

    private void DoRemoveAlreadySelect() => m_vCandidates.RemoveAll(IsInParty);

    private bool IsInParty(Candidate vCandidate) =>
        m_vParent.a_vAlongFriends.Any(vAlong =>
            vAlong?.a_strNickName == vCandidate.Info.a_strFriendName
            && vAlong.a_eClassType == vCandidate.Info.a_eClassType
        );

    private void SortFriendList() =>
        m_vCandidates = [.. m_vCandidates.OrderByDescending(vCandidate => vCandidate.Info.a_lExp)];

    private void ShowCandidates(List<Candidate> vShown)
    {
        m_vList.Show(vShown, (KQ_RaidFriendItemCtrl vRow, Candidate vCandidate) => vRow.ResetFIREND(this, vCandidate));
        m_vList.Scroll.ResetToStart();
    }

    /// <summary>Says why a search has failed, and then clears the search field.</summary>
    private void RejectSearch(string strKEY) =>
        KQ_UIBase
            .a_vCurrentUI.OrNull()
            ?.MessageBox(
                KQ_MBType.OneButton,
                Localization.Get(strKEY),
                [m_strOkKEY],
                [
                    [CreateEventDelegate(this, nameof(ResetInput), "")],
                ]
            );

    /// <summary>Somebody who can join the raid.</summary>
    /// <param name="Info">Name, class and experience for the list.</param>
    /// <param name="Along">The complete hero. Null for a friend, whose hero has to be loaded first.</param>
    public sealed record Candidate(KQ_FriendInfo Info, KQ_FriendItemType Kind, KQ_RaidAlong? Along)
    {
        public static Candidate Create(KQ_RaidAlong vAlong, KQ_FriendItemType eKind) =>
            new(
                new()
                {
                    a_lExp = vAlong.a_lExp,
                    a_strFriendName = vAlong.a_strNickName,
                    a_eClassType = vAlong.a_eClassType,
                },
                eKind,
                vAlong
            );
    }
}

/// <summary>Row of a candidate in the list of companions.</summary>
public class KQ_RaidFriendItemCtrl : KQ_SimpleComp
{
    /// <summary>Text keys by <see cref="KQ_FriendItemType"/>.</summary>
    [TextKey]
    private static readonly IReadOnlyList<string> kTYPEKEYs =
    [
        "text_key_friend",
        "text_key_mycharacter",
        "text_key_raid_helper",
    ];

    [Needed]
    public Sprite m_vClassSprite = null!;

    [Needed]
    public Label? m_vNickNameLabel,
        m_vLevelLabel,
        m_vDivisionLabel;

    private KQ_RaidInviteFriendCtrl? m_vList;
    private KQ_RaidInviteFriendCtrl.Candidate m_vCandidate = null!;

    /// <summary>Shows name, class, level and kind of a candidate: a friend, an own hero or a helper.</summary>
    public void ResetFIREND(KQ_RaidInviteFriendCtrl vList, KQ_RaidInviteFriendCtrl.Candidate vCandidate)
    {
        m_vList = vList;
        m_vCandidate = vCandidate;
        ShowPlayer(
            m_vClassSprite,
            m_vLevelLabel,
            m_vNickNameLabel,
            vCandidate.Info.a_eClassType,
            KQ_LevelData.LevelOf(vCandidate.Info.a_lExp),
            vCandidate.Info.a_strFriendName
        );

        string strKindKey = kTYPEKEYs[(int)vCandidate.Kind];
        ResetFormatKEY(m_vDivisionLabel, strKindKey);
    }

    /// <summary>Shows the candidate's profile.</summary>
    public void OnClickInfoFriend() => m_vList.OrNull()?.ChooseCandidate(m_vCandidate, bInvite: false);

    /// <summary>Puts the candidate into the party.</summary>
    public void OnClickInviteFriend() => m_vList.OrNull()?.ChooseCandidate(m_vCandidate, bInvite: true);
}
