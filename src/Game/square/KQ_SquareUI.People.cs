using static Orvane.Game.KQ_ContentsMoveNPCType;

namespace Orvane.Game;

// The way to the people of the town, and what each of them opens.
public partial class KQ_SquareUI
{
    /// <summary>Where the people stand, by <see cref="KQ_ContentsMoveNPCType"/>.</summary>
    public TownNpc?[]? m_vPosts;

    /// <summary>To whom each button of the bottom row leads, by <see cref="KQ_BotButtonType"/>.</summary>
    private static readonly IReadOnlyList<KQ_ContentsMoveNPCType> KeeperOfButton =
    [
        arena,
        battlefield,
        kaya,
        dayli,
        adventure,
        valor,
        raid,
        count,
    ];

    private KQ_ContentsMoveNPCType m_eWalkingTo = count;

    /// <summary>A run that is under way, or has been asked of the room.</summary>
    private bool IsWalking =>
        m_vMainChar.OrNull() is { } vChar && (vChar.a_bRunTO || vChar.a_vAISkill?.IsMoveSKILL() == true);

    /// <summary>Who in the town offers that kind of stage.</summary>
    public static KQ_ContentsMoveNPCType GetNPCType(KQ_StageType eType) => StageMode.Get(eType).EntranceNpc;

    /// <summary>Walks there, which opens what is on offer. Who is there already is served at once.</summary>
    public void MoveToNPC(KQ_ContentsMoveNPCType eType)
    {
        if (eType == count || m_vSceneUNITs.At((int)eType).OrNull() is not KQ_AnimatableUnit vNPC)
            return;

        if (m_vPosts.At((int)eType).OrNull() is { HasVisitor: true } vNpc)
        {
            vNpc.Serve();
            return;
        }

        m_eWalkingTo = eType;
        MoveMAIN(vNPC);
    }

    public void StopWalking()
    {
        m_vUserRaycastCtrl.OrNull()?.ReleaseDIR();
        if (IsWalking)
            MoveMAIN(null);
    }

    /// <summary>
    /// The character has come up to a post. On the way to one he passes the others by, and whoever has opened a window
    /// meanwhile is left in peace. A lesson that leads him covers the town itself.
    /// </summary>
    public void OnReached(TownNpc vNpc)
    {
        var eType = (KQ_ContentsMoveNPCType)Array.IndexOf(m_vPosts ?? [], vNpc);
        if ((!IsWalking || m_eWalkingTo == eType) && (a_isMoveTutorial || !IsCovered))
            vNpc.Serve();
    }

    public void OnChosen(TownNpc vNpc) => MoveToNPC((KQ_ContentsMoveNPCType)Array.IndexOf(m_vPosts ?? [], vNpc));

    public void OpenWorldMap() => KQ_ResMGR.a_inst.LoadScene(KQ_Constant.m_strSceneStage);

    /// <summary>The compass pulses while there are points or keys to spend.</summary>
    public void CheckContentsMove()
    {
        var bCanGo = Account.GetResources(KQ_ResourceType.adv_point) > 3;
        for (var eKey = KQ_ResourceType.daily_key; eKey <= KQ_ResourceType.Territory_key; eKey++)
            bCanGo |= Account.GetResources(eKey) > 0;

        if (bCanGo)
            PartOf<FadeTween>(KQ_SquareUIGroupType.compass_outline).OrNull()?.Enabled = true;
    }

    private static IEnumerable<KQ_StageType> OffersOf(KQ_ContentsMoveNPCType eKeeper) =>
        StageMode.All.Where(vMode => vMode.EntranceNpc == eKeeper).Select(vMode => vMode.Type);
}
