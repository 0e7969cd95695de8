using Orvane.Game;
using Orvane.Peer;
using static Orvane.Game.KQ_EquipPart;
using static Orvane.Game.KQ_ResourceType;
using static Orvane.Peer.BarePlayer;
using static Orvane.Wire.KQ_API;

namespace Orvane.Service.Tests;

/// <summary>
/// A hero gives pieces and materials, such as blessings and wreckage, to an ancient set until the set can be liberated,
/// which teaches the hero a skill. There are four lineages, and each has a set for every class and element. Each
/// refused request is checked to change nothing that the hero has.
/// </summary>
public sealed class AncientCallTests : RunningService
{
    // Sets for the class of the hero, a burster. The first two belong to the lineage of Andarasa.
    private const int Ember = AncientSamples.Set;
    private const int Frostfang = 21102;
    private const int SetOfDeva = 23101;
    private const int EmberForSabers = 21201;

    private const int SkillOfEmber = 211010;
    private const int SkillOfDevaSet = 231010;
    private const int PassiveSkillOfAndarasa = 1000001;

    private const int GoldPerMaterial = 200;

    private readonly Caller caller;

    public AncientCallTests() => caller = new Caller(Service, "Ada");

    private enum Result
    {
        Success = ResultCode.Success,
        Refused = ResultCode.Refused,
        AlreadyDone = -50,
        NotEnoughGoldForPassive = -80,
        NotEnoughGoldForMaterials = -90,
        NotEnoughMaterials = -100,
    }

    [Fact]
    public void A_set_accepts_only_its_own_pieces_with_the_highest_grade_and_level_20()
    {
        // The pieces are of the highest grade and level 20, unless this is changed. Mythology is the grade below.
        long mythological = AddPiece(weapon, piece => piece.a_eGrade = KQ_ItemGradeType.mythology);
        long ofLevel19 = AddPiece(weapon, piece => piece.a_iUpgrade = 19);
        long good = AddPiece(weapon);

        Assert.Equal(Result.Refused, Register(Ember, (weapon, mythological)));
        Assert.Equal(Result.Refused, Register(Ember, (weapon, ofLevel19)));

        // This piece is good enough, but belongs to the ember set.
        Assert.Equal(Result.Refused, Register(Frostfang, (weapon, good)));

        Assert.Equal(Result.Success, Register(Ember, (weapon, good)));
    }

    [Fact]
    public void Equipped_and_locked_pieces_cannot_be_given_to_a_set()
    {
        long locked = AddPiece(weapon, piece => piece.a_bLock = true);
        long equipped = AddPiece(weapon);

        // Heroes can switch between three outfits. This one is not in use now, but its pieces still count as equipped.
        var thirdOutfit = KQ_CharacterDB.GearSets[2];
        caller.ChangeAccount((hero, _) => hero.Record.EquipGEAR(hero.GetItem(equipped), thirdOutfit));

        Assert.Equal(Result.Refused, Register(Ember, (weapon, locked)));
        Assert.Equal(Result.Refused, Register(Ember, (weapon, equipped)));
    }

    /// <summary>An ancient set needs one piece of gear for each part, for example a weapon and armour.</summary>
    [Fact]
    public void Each_part_of_a_set_takes_one_piece_of_its_kind()
    {
        long sword = AddPiece(weapon);
        long breastplate = AddPiece(armor);
        long otherBreastplate = AddPiece(armor);

        // A request needs at least one piece, and a sword is no armour.
        Assert.Equal(Result.Refused, Register(Ember));
        Assert.Equal(Result.Refused, Register(Ember, (weapon, sword), (armor, sword)));

        // After the first breastplate, the set takes no other one, not even together with a sword.
        Assert.Equal(Result.Success, Register(Ember, (armor, breastplate)));
        Assert.Equal(Result.AlreadyDone, Register(Ember, (weapon, sword), (armor, otherBreastplate)));
    }

    [Fact]
    public void Materials_are_accepted_only_in_possible_amounts_and_only_for_sets_of_the_own_class()
    {
        SetAmount(caller.Player, ancient_bless, 3000);
        SetAmount(caller.Player, ancient_wreckage, 3000);

        // These are none at all, less than none, and more than anybody can have.
        Assert.Equal(Result.Refused, GiveMaterials(Ember, bless: 0));
        Assert.Equal(Result.Refused, GiveMaterials(Ember, bless: 5, wreckage: -4));
        Assert.Equal(Result.Refused, GiveMaterials(Ember, bless: long.MaxValue));

        // The hero is a burster, and no saber.
        Assert.Equal(Result.Refused, GiveMaterials(EmberForSabers, bless: 1));
    }

    [Fact]
    public void Giving_materials_to_a_set_also_costs_gold()
    {
        // Giving a material to a set costs 200 gold.
        SetAmount(caller.Player, ancient_bless, 3000);
        SetAmount(caller.Player, ancient_wreckage, 0);
        SetAmount(caller.Player, gold, 10 * GoldPerMaterial - 1);

        // The hero has no wreckage, and only enough gold for nine materials.
        Assert.Equal(Result.NotEnoughMaterials, GiveMaterials(Ember, bless: 1, wreckage: 1));
        Assert.Equal(Result.NotEnoughGoldForMaterials, GiveMaterials(Ember, bless: 10));

        Assert.Equal(Result.Success, GiveMaterials(Ember, bless: 9));
    }

    [Fact]
    public void Only_the_materials_that_a_set_still_needs_are_taken_and_paid_for()
    {
        // The set needs 3000 blessings, and the hero has more.
        const int BlessingsNeeded = 3000;
        const int BlessingsOwned = 5000;
        const int GoldOwned = 1_000_000;
        SetAmount(caller.Player, ancient_bless, BlessingsOwned);
        SetAmount(caller.Player, gold, GoldOwned);

        // After the first gift, ten blessings are missing. The second one has far more than that.
        GiveMaterials(Frostfang, bless: BlessingsNeeded - 10);
        GiveMaterials(Frostfang, bless: 500);

        long blessingsOfSet = caller.ChangeAccount(
            (hero, _) => hero.Record.GetAncientByGroupID(Frostfang)!.a_lResources[0]
        );
        Assert.Equal(BlessingsNeeded, blessingsOfSet);
        Assert.Equal(BlessingsOwned - BlessingsNeeded, AmountOf(caller.Account, ancient_bless));
        Assert.Equal(GoldOwned - BlessingsNeeded * GoldPerMaterial, AmountOf(caller.Account, gold));
    }

    [Fact]
    public void A_set_can_be_liberated_only_if_it_is_complete_and_only_once()
    {
        // The hero has enough gold and blessings, so the service refuses these requests for other reasons.
        SetAmount(caller.Player, gold, 100_000_000);
        SetAmount(caller.Player, ancient_bless, 10);

        // Nothing has been given to this set yet.
        Assert.Equal(Result.Refused, Liberate(Ember));

        // This set is complete and liberated. So it also takes no more materials.
        LiberateAllSetsOf(KQ_InfluenceType.Deva);
        Assert.Equal(Result.Refused, Liberate(SetOfDeva));
        Assert.Equal(Result.Refused, GiveMaterials(SetOfDeva, bless: 1));
    }

    [Fact]
    public void The_passive_skill_of_a_lineage_needs_all_its_sets_and_gold()
    {
        const KQ_InfluenceType UnknownLineage = KQ_InfluenceType.Final + 1;
        SetAmount(caller.Player, gold, 0);
        LiberateAllSetsOf(KQ_InfluenceType.Deva);

        Assert.Equal(Result.NotEnoughGoldForPassive, UnlockPassiveSkill(KQ_InfluenceType.Deva));

        // The hero has not liberated the sets of this lineage.
        Assert.Equal(Result.Refused, UnlockPassiveSkill(KQ_InfluenceType.Andarasa));

        // These are no lineages.
        Assert.Equal(Result.Refused, UnlockPassiveSkill(KQ_InfluenceType.None));
        Assert.Equal(Result.Refused, UnlockPassiveSkill(UnknownLineage));
    }

    [Fact]
    public void The_final_passive_skill_needs_those_of_all_lineages_and_can_be_unlocked_once()
    {
        SetAmount(caller.Player, gold, 500_000_000);
        Assert.Equal(Result.Refused, UnlockPassiveSkill(KQ_InfluenceType.Final));

        AddPassiveSkillsOfAllLineages();
        Assert.Equal(Result.Success, UnlockPassiveSkill(KQ_InfluenceType.Final));
        Assert.Equal(Result.Refused, UnlockPassiveSkill(KQ_InfluenceType.Final));
    }

    /// <summary>
    /// Each lineage of ancient sets has a passive skill, which is above the skills of its sets. The final passive skill
    /// is above those of all lineages.
    /// </summary>
    [Fact]
    public void Passive_skills_raise_the_highest_level_of_the_skills_below_them()
    {
        // The liberation of the ember set teaches the hero its skill.
        caller.Send(kq_save_liberate_ancient, AncientSamples.Liberate(caller));
        SetAmount(caller.Player, gold, 500_000_000);
        Assert.Equal(10, RaiseToHighestLevel(SkillOfEmber));

        // The set belongs to the lineage of Andarasa.
        LiberateAllSetsOf(KQ_InfluenceType.Andarasa);

        // Each level of the passive skill adds two levels to the skill of the set. It begins with level 1.
        UnlockPassiveSkill(KQ_InfluenceType.Andarasa);
        Assert.Equal(10 + 2, RaiseToHighestLevel(SkillOfEmber));
        Assert.Equal(5, RaiseToHighestLevel(PassiveSkillOfAndarasa));
        Assert.Equal(10 + 2 * 5, RaiseToHighestLevel(SkillOfEmber));

        // The final passive skill adds five levels to that of the lineage, which has ten now.
        AddPassiveSkillsOfAllLineages();
        UnlockPassiveSkill(KQ_InfluenceType.Final);
        Assert.Equal(10, RaiseToHighestLevel(PassiveSkillOfAndarasa));
        Assert.Equal(10 + 2 * 10, RaiseToHighestLevel(SkillOfEmber));
    }

    /// <summary>
    /// The liberation of an ancient set teaches the hero the skill of the set. Players can pay for the levels of other
    /// skills with gold or odin.
    /// </summary>
    [Fact]
    public void Learned_ancient_skills_can_be_levelled_up_with_gold_but_not_with_odin()
    {
        SetAmount(caller.Player, gold, 500_000_000);
        SetAmount(caller.Player, odin, 50_000);
        LiberateAllSetsOf(KQ_InfluenceType.Deva);

        Assert.Equal(Result.Refused, LevelUpSkill(SkillOfDevaSet, KQ_AccountCtrl.PayOdin));
        Assert.Equal(Result.Success, LevelUpSkill(SkillOfDevaSet, KQ_AccountCtrl.PayGold));

        // The ember set does not belong to Deva, so the hero has not learned its skill.
        Assert.Equal(Result.Refused, LevelUpSkill(SkillOfEmber, KQ_AccountCtrl.PayGold));
    }

    /// <summary>Players choose an ancient set for each of their heroes.</summary>
    [Fact]
    public void A_hero_can_change_only_to_another_set_of_their_class()
    {
        // A change to another set costs a ticket.
        SetAmount(caller.Player, ancient_change_ticket, 1);

        // The hero already has this set.
        Assert.Equal(Result.AlreadyDone, ChangeSet(caller.HeroSerial, Ember));

        // The hero is of another class, a burster.
        Assert.Equal(Result.Refused, ChangeSet(caller.HeroSerial, EmberForSabers));

        Assert.Equal(Result.Success, ChangeSet(caller.HeroSerial, Frostfang));
    }

    [Fact]
    public void Changing_the_set_of_one_hero_leaves_those_of_other_heroes_alone()
    {
        // The player's second hero is a saber, because slot 1 is for this class.
        const int SetForSabers = 24205;
        long secondHero = InService(() => Veterans.CreateHero(Service, caller.Account, level: 10, slot: 1).Serial);
        string setsOfFirstHero = DescribeSets(caller.HeroSerial);

        SetAmount(caller.Player, ancient_change_ticket, 1);
        Assert.Equal(Result.Success, ChangeSet(secondHero, SetForSabers));

        Assert.Equal(setsOfFirstHero, DescribeSets(caller.HeroSerial));
        int setOfSecondHero = InService(() =>
            Hero.FindById(Service, secondHero)!.Record.a_vAncientForce!.a_iSetGroupID
        );
        Assert.Equal(SetForSabers, setOfSecondHero);
    }

    /// <summary>Gives the hero a piece for the ember set, and returns its serial number.</summary>
    private long AddPiece(KQ_EquipPart part, Action<KQ_GearItem>? change = null) =>
        caller.ChangeAccount(
            (hero, ledger) =>
            {
                var piece = AncientKit.CreatePiece(AncientSets.GetPieces(Ember)[(int)part]);
                change?.Invoke(piece);
                Assert.True(ledger.GrantItem(hero, piece));
                return piece.a_lGUID;
            }
        );

    private void LiberateAllSetsOf(KQ_InfluenceType lineage) =>
        caller.ChangeAccount(
            (hero, _) =>
            {
                foreach (int set in AncientSets.GetSetIDs(hero.Record, lineage))
                    AncientForce.Liberate(hero.Record, set);
            }
        );

    private void AddPassiveSkillsOfAllLineages() =>
        caller.ChangeAccount((hero, _) => hero.Record.a_eAncientPassive = AncientSets.AllCategoryPassives);

    private Result Register(int set, params (KQ_EquipPart Part, long Piece)[] pieces)
    {
        long[] serials = new long[(int)KQ_EquipPart.count];
        foreach (var (part, piece) in pieces)
            serials[(int)part] = piece;
        return Request(kq_save_item_ancient, AncientSamples.Registering(caller, set, serials));
    }

    private Result GiveMaterials(int set, long bless, long wreckage = 0) =>
        Request(
            kq_save_resource_ancient,
            new
            {
                lSerialNo = caller.HeroSerial,
                iSetGroupID = set,
                iResourceValue0 = bless,
                iResourceValue1 = wreckage,
                iResourceValue2 = 0,
            }
        );

    private Result Liberate(int set) =>
        Request(kq_save_liberate_ancient, new { SerialNo = caller.HeroSerial, iSetGroupID = set });

    private Result UnlockPassiveSkill(KQ_InfluenceType lineage) =>
        Request(
            kq_save_passive_ancient,
            new
            {
                lSerialNo = caller.HeroSerial,
                btCategory = lineage,

                // The service must ignore this claim that the hero has already unlocked all passive skills.
                btAncientPassive = 31,
            }
        );

    private Result ChangeSet(long hero, int set) =>
        Request(
            kq_save_char_ancient,
            new
            {
                lSerialNo = hero,
                iSetGroupID = set,
                useTicket = 1,
            }
        );

    private Result LevelUpSkill(int skill, byte currency) =>
        Request(
            kq_skill_statup,
            new
            {
                iSkillID = skill,
                iStatIndex = 0,
                btCostType = currency,
            }
        );

    /// <summary>Levels up a skill as far as possible, and returns its level.</summary>
    private int RaiseToHighestLevel(int skill)
    {
        const Result IsAtHighestLevel = (Result)(-21);
        Result result;
        do result = LevelUpSkill(skill, KQ_AccountCtrl.PayGold);
        while (result == Result.Success);

        Assert.Equal(IsAtHighestLevel, result);
        return caller.ChangeAccount((hero, _) => hero.Record.a_dicSKILLs[skill].GetSkillLevel(iIndex: 0));
    }

    /// <summary>Makes a call, and checks that it has changed nothing if it was refused.</summary>
    private Result Request(KQ_API call, object values)
    {
        string belongingsBefore = DescribeBelongings();
        var result = (Result)ResultOf(caller.Send(call, values));
        if (result != Result.Success)
            Assert.Equal(belongingsBefore, DescribeBelongings());
        return result;
    }

    private string DescribeBelongings() =>
        caller.ChangeAccount(
            (hero, ledger) =>
            {
                List<ReplyRow> rows =
                [
                    .. Items.RowsOf(hero),
                    .. AncientForce.RowsOf(hero),
                    .. ledger.AllResources,
                    hero.ToRow(),
                ];
                return string.Concat(rows.Select(row => row.Node));
            }
        );

    private string DescribeSets(long hero) =>
        InService(() => string.Concat(AncientForce.RowsOf(Hero.FindById(Service, hero)!).Select(row => row.Node)));
}

public sealed class AncientResidentTests() : RunningService(new ServiceSetup { Residents = true })
{
    /// <summary>Residents are simulated players. Those of high levels begin with one to six liberated sets.</summary>
    [Fact]
    public void Only_residents_of_level_80_or_higher_have_liberated_ancient_sets() =>
        InService(() =>
        {
            const int MinLevel = 80;
            const int MaxSets = 6;
            var residents = Residents.GetHeroes(Service, world: 1);
            var strongResidents = residents.FindAll(hero => hero.Level >= MinLevel);
            var otherResidents = residents.FindAll(hero => hero.Level < MinLevel);

            Assert.NotEmpty(strongResidents);
            Assert.All(strongResidents, hero => Assert.InRange(CountLiberatedSets(hero), 1, MaxSets));
            Assert.All(otherResidents, hero => Assert.Equal(0, CountLiberatedSets(hero)));
        });

    private static int CountLiberatedSets(Hero hero) =>
        hero.Record.a_dicAncientForce.Values.Count(force => force.a_bLiberate);
}
