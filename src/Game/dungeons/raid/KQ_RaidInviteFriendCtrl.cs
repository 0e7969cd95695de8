namespace Orvane.Game;

public enum KQ_FriendItemType
{
    friend,
    mine,
    basicbot,
}

/// <summary>
/// Who can come along on a raid: the player's other characters, the helpers and his friends, the most experienced
/// first.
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

    public static IEnumerable<KQ_ClassType> OtherClasses =>
        new[] { KQ_ClassType.burster, KQ_ClassType.saber, KQ_ClassType.blade }.Where(eClass =>
            (int)eClass != Account.a_btSlotIndex + 1
        );

    public void ResetFriendList()
    {
        ResetInput("");
        DoEntryFriend(null);
        KQ_UIBase
            .a_vCurrentUI.OrNull()
            ?.Start(Account.DoAPI_LOAD_FRIEND_GAME(null, CreateEventDelegate(this, nameof(DoEntryFriend), [null])));
    }

    public void DoEntryFriend(KQ_FriendInfo[]? vFriends)
    {
        m_vCandidates =
        [
            .. EntryMyCharacter(),
            .. EntryRaidBasicBOT(),
            .. (vFriends ?? []).Select(vFriend => new Candidate(vFriend, KQ_FriendItemType.friend, null)),
        ];
        DoRemoveAlreadySelect();
        SortFriendList();
        Show(m_vCandidates);
    }

    public void DoSearchFriend()
    {
        var strName = m_vInput.Text;
        var vFound = m_vCandidates.FindAll(vOne => vOne.Info.a_strFriendName == strName);
        if (strName == Account.a_strNickName)
        {
            Refuse("text_key_ui_cant_find_myname");
        }
        else if (strName == "")
        {
            ResetFriendList();
        }
        else
        {
            Show(vFound.Count > 0 ? vFound : m_vCandidates);
            if (vFound.Count == 0)
                Refuse("text_key_ui_impossible_by_this_name");
        }
    }

    public void ResetInput(string strText) => m_vInput.Text = strText;

    /// <summary>
    /// Puts the candidate into the waiting slot, or shows his profile. A friend's hero has to be loaded first.
    /// </summary>
    public void Pick(Candidate vWho, bool bInvite)
    {
        if (vWho.Along != null)
        {
            Use(vWho.Along, bInvite);
            return;
        }

        var onLoaded = CreateEventDelegate(
            this,
            nameof(OnFriendLoaded),
            null,
            null,
            null,
            null,
            0L,
            (byte)0,
            "",
            -1,
            KQ_GearSetType.none,
            vWho.Info.a_strFriendName,
            bInvite
        );
        KQ_UIBase
            .a_vCurrentUI.OrNull()
            ?.Start(Account.DoAPI_FRIENDDETAILINFO(vWho.Info.a_lFriendAccNo, vWho.Info.a_iGameDB, onLoaded));
    }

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
        Use(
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
        where vRecord is { a_lSerialNO: not 0 }
        select Candidate.Of(KQ_RaidAlong.Own(vRecord), KQ_FriendItemType.mine);

    private static IEnumerable<Candidate> EntryRaidBasicBOT() =>
        OtherClasses
            .Select(KQ_RaidAlong.Helper)
            .OfType<KQ_RaidAlong>()
            .Select(vBot => Candidate.Of(vBot, KQ_FriendItemType.basicbot));

    /// <summary>Nobody here can be made a friend, least of all a player who happens to have a helper's name.</summary>
    private void Use(KQ_RaidAlong vAlong, bool bInvite)
    {
        if (bInvite)
        {
            m_vParent.SettingBotInfo(vAlong);
        }
        else if (KQ_UIBase.a_vCurrentUI.OrNull() is KQ_SquareUI vTown && vAlong.Copy() is var vShown)
        {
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
                bShowAction: false,
                m_vParent.Owner
            );
        }
    }

    private void DoRemoveAlreadySelect() =>
        m_vCandidates.RemoveAll(vOne =>
            m_vParent.a_vAlongFriends.Any(vAlong =>
                vAlong?.a_strNickName == vOne.Info.a_strFriendName && vAlong.a_eClassType == vOne.Info.a_eClassType
            )
        );

    private void SortFriendList() => m_vCandidates = [.. m_vCandidates.OrderByDescending(vOne => vOne.Info.a_lExp)];

    private void Show(List<Candidate> vShown)
    {
        m_vList.Show(vShown, (KQ_RaidFriendItemCtrl vRow, Candidate vWho) => vRow.ResetFIREND(this, vWho));
        m_vList.Scroll.ResetToStart();
    }

    private void Refuse(string strKEY) =>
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

    /// <param name="Along">None for a friend.</param>
    public sealed record Candidate(KQ_FriendInfo Info, KQ_FriendItemType Kind, KQ_RaidAlong? Along)
    {
        public static Candidate Of(KQ_RaidAlong vAlong, KQ_FriendItemType eKind) =>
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

/// <summary>One candidate in the list of companions.</summary>
public class KQ_RaidFriendItemCtrl : KQ_SimpleComp
{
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
    private KQ_RaidInviteFriendCtrl.Candidate m_vWho = null!;

    public void ResetFIREND(KQ_RaidInviteFriendCtrl vList, KQ_RaidInviteFriendCtrl.Candidate vWho)
    {
        (m_vList, m_vWho) = (vList, vWho);
        ShowPlayer(
            m_vClassSprite,
            m_vLevelLabel,
            m_vNickNameLabel,
            vWho.Info.a_eClassType,
            KQ_LevelData.LevelOf(vWho.Info.a_lExp),
            vWho.Info.a_strFriendName
        );
        ResetFormatKEY(m_vDivisionLabel, kTYPEKEYs[(int)vWho.Kind]);
    }

    public void OnClickInfoFriend() => m_vList.OrNull()?.Pick(m_vWho, bInvite: false);

    public void OnClickInviteFriend() => m_vList.OrNull()?.Pick(m_vWho, bInvite: true);
}
