namespace Orvane.Service;

// Buffs of the free fight. Every 90 seconds, players can bet a ticket on a card, and one of them gets its buff. Twice
// in a round, the player with the most points becomes the king and gets another buff.
internal sealed partial class FreeFightRules
{
    private const int SecondsBetweenCards = 90;
    private const int CardNoticeSeconds = 15;
    private const int KingNoticeSeconds = 10;

    // Types of CS_MELEENOTICE_ACK.
    private const byte CardNotice = 0;
    private const byte KingNotice = 1;

    // Results of CS_MELEEBETTING_REQ.
    private const int Accepted = 0;
    private const int NotEnoughTickets = 1;
    private const int AlreadyBet = 2;
    private const int NoCard = 3;

    /// <summary>When the kings get their buff, in seconds after the start of the round.</summary>
    private static readonly int[] KingSeconds = [240, 480];

    // The accounts that have bet on the present card.
    private readonly List<long> bettors = [];

    // The card on which players can bet now, and when one of them gets its buff. Null between two cards.
    private (KQ_BuffData Buff, DateTime End)? card;

    /// <summary>
    /// Bets a ticket on the present card: a buff that one of the players who bet will get. An accepted bet is sent to
    /// everybody, because all clients show the number of bets.
    /// </summary>
    [Receives]
    public static void Bet(RoomMember sender, CS_MELEEBETTING_REQ request)
    {
        var fight = sender.GetRules<FreeFightRules>();
        var ledger = new Ledger(sender.Service, sender.Account, "bet");
        int result = fight.PlaceBet(sender.Account, ledger);
        var reply = new CS_MELEEBETTING_ACK
        {
            nResult = result,
            btBetCount = (byte)fight.bettors.Count,
            iTicketCount = (int)ledger.AmountOf(KQ_ResourceType.free_fight_buff_ticket),
            lAccountNo = sender.Account,
        };
        const long everybody = 0;
        sender.Room.Send(reply.ToPacket(), result == Accepted ? everybody : sender.Account);
    }

    private static List<KQ_BuffData> GetBuffs(params KQ_BuffData.Type[] types) =>
        [
            .. KQ_GlobalChartMGR
                .a_inst.GetRows<KQ_BuffData>(KQ_ChartType.Buff)
                .Where(buff => types.Contains(buff.a_eBuffType)),
        ];

    private static T DrawOne<T>(List<T> choices) => choices[LocalRandom.Range(0, choices.Count)];

    /// <summary>
    /// Charges a ticket for the chance to get the buff of the present card. Returns the result for the client.
    /// </summary>
    private int PlaceBet(long account, Ledger ledger)
    {
        if (card == null || IsOver)
            return NoCard;
        if (bettors.Contains(account))
            return AlreadyBet;

        bool isPaid = ledger.TryCharge(KQ_ResourceType.free_fight_buff_ticket, 1);
        if (!isPaid)
            return NotEnoughTickets;

        bettors.Add(account);
        return Accepted;
    }

    /// <summary>
    /// Starts the timers of the cards (buffs on which players can bet) and of the kings (who get a buff for being
    /// first). The room can open in the middle of a round, so what is already over is left out.
    /// </summary>
    private void ScheduleBuffs()
    {
        double roundSeconds = round.Row.Length.TotalSeconds;
        for (int second = SecondsBetweenCards; second < roundSeconds; second += SecondsBetweenCards)
            Schedule(second - CardNoticeSeconds, AnnounceCard);
        foreach (int second in KingSeconds)
            Schedule(second - KingNoticeSeconds, AnnounceKing);

        void Schedule(int second, Action work)
        {
            var delay = round.Start.AddSeconds(second) - Service.Clock.ExactNow;
            if (delay >= TimeSpan.Zero)
                Room.After(delay, work);
        }
    }

    /// <summary>Shows a card on which players can bet for 15 seconds.</summary>
    private void AnnounceCard()
    {
        var buff = DrawOne(GetBuffs(KQ_BuffData.Type.MeleeNormal, KQ_BuffData.Type.MeleeSpecial));
        card = (buff, Service.Now.AddSeconds(CardNoticeSeconds));
        foreach (var member in Room.Members.FindAll(member => member.IsReady))
            SendCardNotice(member);
        Room.After(TimeSpan.FromSeconds(CardNoticeSeconds), () => GiveCard(buff));
    }

    /// <summary>
    /// Gives the buff of the card to one of the players who have bet on it. If nobody has, any fighter can get it,
    /// because clients close the betting window only when somebody gets the buff.
    /// </summary>
    private void GiveCard(KQ_BuffData buff)
    {
        var candidates = PresentFighters.FindAll(fighter => bettors.Contains(fighter.Id));
        if (candidates.Count == 0)
            candidates = PresentFighters;
        if (candidates.Count > 0)
            GiveBuff(DrawOne(candidates), buff);

        card = null;
        bettors.Clear();
    }

    /// <summary>Shows a player the card on which they can bet now, if there is one. A card stands for a buff.</summary>
    private void SendCardNotice(RoomMember member)
    {
        if (card == null)
            return;

        var (buff, end) = card.Value;
        member.Connection.Send(
            new CS_MELEENOTICE_ACK
            {
                btType = CardNotice,
                iSecond = (int)(end - Service.Now).TotalSeconds,
                lValue = buff.a_iID,
            }
        );
    }

    /// <summary>
    /// Announces the fighter with the most points as the king, who gets a buff some seconds later. If the king has left
    /// by then, the fighter who is first at that time gets it.
    /// </summary>
    private void AnnounceKing()
    {
        var announcedKing = FindLeader();
        if (announcedKing == null)
            return;

        Room.Send(
            new CS_MELEENOTICE_ACK
            {
                btType = KingNotice,
                iSecond = KingNoticeSeconds,
                lValue = announcedKing.Id,
            }
        );
        Room.After(TimeSpan.FromSeconds(KingNoticeSeconds), () =>
        {
            var king = PresentFighters.Contains(announcedKing) ? announcedKing : FindLeader();
            if (king != null)
                GiveBuff(king, GetBuffs(KQ_BuffData.Type.MeleeKing)[0]);
        });
    }

    private Fighter? FindLeader() => PresentFighters.MaxBy(fighter => ScoreOf(fighter).Points);

    /// <summary>
    /// Gives a fighter a buff. Clients apply its effects. Only a bonus on points is applied here, because the room
    /// counts the points.
    /// </summary>
    private void GiveBuff(Fighter fighter, KQ_BuffData buff)
    {
        var score = ScoreOf(fighter);
        var end = Service.Clock.Elapsed + TimeSpan.FromSeconds(buff.a_iDuration);
        var pointBonus = buff.GetOptionData(KQ_BuffOptionType.melee_point);
        if (pointBonus != null)
        {
            score.BonusPercent = pointBonus.a_fRate;
            score.BonusEnd = end;
        }

        // A player who is away misses the message below, and gets the buff when they come back.
        if (!IsPlayerReady(fighter))
            score.MissedBuff = (buff.a_iID, end);

        SendBuff(fighter, buff.a_iID, buff.a_iDuration);
    }

    /// <summary>
    /// Sends the buff again that a fighter has got while the player was disconnected. Everybody gets it, because the
    /// other clients could not show it at that time.
    /// </summary>
    private void SendMissedBuff(Fighter fighter)
    {
        if (!IsPlayerReady(fighter))
            return;

        var score = ScoreOf(fighter);
        var (buff, end) = score.MissedBuff;
        score.MissedBuff = default;
        int secondsLeft = (int)(end - Service.Clock.Elapsed).TotalSeconds;
        if (secondsLeft > 0)
            SendBuff(fighter, buff, secondsLeft);
    }

    private bool IsPlayerReady(Fighter fighter) => Room.FindMember(fighter.Owner) is { IsReady: true };

    private void SendBuff(Fighter fighter, int buff, int seconds) =>
        Room.Send(
            new CS_MELEEBUFF_ACK
            {
                lAccountNo = fighter.Id,
                iBuffID = buff,
                iDuration = seconds,
            }
        );
}
