namespace Orvane.Service;

// The cards with their bets, and the king.
internal sealed partial class FreeFightRules
{
    private const int SecondsBetweenCards = 90,
        CardNoticeSeconds = 15,
        KingNoticeSeconds = 10;
    private const byte CardNotice = 0,
        KingNotice = 1;
    private const int NoTicket = 1,
        HasBet = 2,
        NoBetting = 3;

    private static readonly int[] CrowningSeconds = [240, 480];

    private readonly List<long> bettors = [];

    // The card that can be bet on now.
    private (KQ_BuffData Buff, DateTime Due)? card;

    [Receives]
    public static void Bet(RoomMember sender, CS_MELEEBETTING_REQ request)
    {
        var (fight, ledger) = (sender.Rules<FreeFightRules>(), new Ledger(sender.Service, sender.Account, "bet"));
        int result =
            fight.card == null || fight.IsOver ? NoBetting
            : fight.bettors.Contains(sender.Account) ? HasBet
            : ledger.TryCharge(KQ_ResourceType.free_fight_buff_ticket, 1) ? 0
            : NoTicket;
        if (result == 0)
            fight.bettors.Add(sender.Account);

        var answer = new CS_MELEEBETTING_ACK
        {
            nResult = result,
            btBetCount = (byte)fight.bettors.Count,
            iTicketCount = (int)ledger.Amount(KQ_ResourceType.free_fight_buff_ticket),
            lAccountNo = sender.Account,
        };
        sender.Room.Send(answer.ToPacket(), result == 0 ? 0 : sender.Account);
    }

    private static List<KQ_BuffData> BuffsOf(params KQ_BuffData.Type[] types) =>
        [
            .. KQ_GlobalChartMGR
                .a_inst.GetRows<KQ_BuffData>(KQ_ChartType.Buff)
                .Where(buff => types.Contains(buff.a_eBuffType)),
        ];

    private static T AnyOf<T>(List<T> choices) => choices[LocalRandom.Range(0, choices.Count)];

    private void PlanBuffs()
    {
        for (int second = SecondsBetweenCards; second < round.Row.Length.TotalSeconds; second += SecondsBetweenCards)
            At(second - CardNoticeSeconds, AnnounceCard);
        Array.ForEach(CrowningSeconds, second => At(second - KingNoticeSeconds, AnnounceKing));

        void At(int second, Action work)
        {
            if (round.Start.AddSeconds(second) - Service.Clock.Exact is { Ticks: >= 0 } wait)
                Room.After(wait, work);
        }
    }

    private void AnnounceCard()
    {
        var buff = AnyOf(BuffsOf(KQ_BuffData.Type.MeleeNormal, KQ_BuffData.Type.MeleeSpecial));
        card = (buff, Service.Now.AddSeconds(CardNoticeSeconds));
        Room.Members.FindAll(member => member.IsReady).ForEach(TellOfCard);
        Room.After(TimeSpan.FromSeconds(CardNoticeSeconds), () =>
        {
            // Somebody gets it even if nobody has bet, since only a buff closes the betting board.
            var candidates = Present.FindAll(one => bettors.Contains(one.Id)) is [_, ..] betting ? betting : Present;
            if (candidates.Count > 0)
                Grant(AnyOf(candidates), buff);
            card = null;
            bettors.Clear();
        });
    }

    /// <summary>To all, since the others did not see him as he won it.</summary>
    private void TellOfBuff(Fighter winner)
    {
        if (Room.Find(winner.Owner) is not { IsReady: true })
            return;

        var (buff, ends) = ScoreOf(winner).Unheard;
        ScoreOf(winner).Unheard = default;
        if ((int)(ends - Service.Clock.Elapsed).TotalSeconds is > 0 and var left)
        {
            Room.Send(
                new CS_MELEEBUFF_ACK
                {
                    lAccountNo = winner.Id,
                    iBuffID = buff,
                    iDuration = left,
                }
            );
        }
    }

    private void TellOfCard(RoomMember member)
    {
        if (card is var (buff, due))
        {
            member.Connection.Send(
                new CS_MELEENOTICE_ACK
                {
                    btType = CardNotice,
                    iSecond = (int)(due - Service.Now).TotalSeconds,
                    lValue = buff.a_iID,
                }
            );
        }
    }

    private void AnnounceKing()
    {
        if (Leader() is not { } announced)
            return;

        Room.Send(
            new CS_MELEENOTICE_ACK
            {
                btType = KingNotice,
                iSecond = KingNoticeSeconds,
                lValue = announced.Id,
            }
        );
        Room.After(TimeSpan.FromSeconds(KingNoticeSeconds), () =>
        {
            if ((Present.Contains(announced) ? announced : Leader()) is { } king)
                Grant(king, BuffsOf(KQ_BuffData.Type.MeleeKing)[0]);
        });

        Fighter? Leader() => Present.MaxBy(one => ScoreOf(one).Points);
    }

    private void Grant(Fighter fighter, KQ_BuffData buff)
    {
        if (buff.GetOptionData(KQ_BuffOptionType.melee_point) is { } bonus && ScoreOf(fighter) is var score)
        {
            (score.Bonus, score.BonusEnds) = (
                bonus.a_fRate,
                Service.Clock.Elapsed + TimeSpan.FromSeconds(buff.a_iDuration)
            );
        }
        if (Room.Find(fighter.Owner) is not { IsReady: true })
            ScoreOf(fighter).Unheard = (buff.a_iID, Service.Clock.Elapsed + TimeSpan.FromSeconds(buff.a_iDuration));
        Room.Send(
            new CS_MELEEBUFF_ACK
            {
                lAccountNo = fighter.Id,
                iBuffID = buff.a_iID,
                iDuration = buff.a_iDuration,
            }
        );
    }
}
