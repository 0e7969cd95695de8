namespace Orvane.Engine.Tests;

/// <summary>
/// Tests keyboards on which other letters are printed than on an American one. A <see cref="Key"/> is the position of a
/// key, and is named after the American letter there.
/// </summary>
public class KeyboardLayoutTests : InterfaceTest
{
    // What is printed on the keys, in the order of the American keyboard from A to Z, and then ; ' , . / [ ] \
    private const string American = KeyboardLayout.American;
    private const string French = "QBCDEFGHIJKL,NOPARSTUVZXYWMÙ;:!^$*";
    private const string German = "ABCDEFGHIJKLMNOPQRSTUVWXZYÖÄ,.-Ü+#";
    private const string Dvorak = "AXJE.UIDCHTNMBRL'POYGK,QF;S-WVZ/=\\";
    private const string Colemak = "ABCSFTDHUNEIMKY;QPRGLVWXJZO',./[]\\";
    private const string Turkish = "UÇVEĞAÜTNKMLSZHPFIIORCGÖDJYŞB.,QWX";

    [Theory]
    // The keys for moving the hero, and the key for drinking a potion.
    [InlineData(American, "W A S D", "Q")]
    [InlineData(French, "Z Q S D", "A")]
    [InlineData(German, "W A S D", "Q")]
    [InlineData(Dvorak, ", A O E", "'")]
    [InlineData(Colemak, "W A R S", "Q")]
    [InlineData(Turkish, "G U I E", "F")]
    public void The_keys_of_a_fight_are_always_in_the_same_place_and_texts_say_what_is_printed_there(
        string keyboard,
        string expectedMoveKeys,
        string expectedPotionKey
    )
    {
        Show("""<label text="[Move]" /><label text="[Potion]" />""");

        UseKeyboard(keyboard);

        Assert.Equal([expectedMoveKeys, expectedPotionKey], Player.Texts);
    }

    [Theory]
    // Key.M is the place where an American keyboard has its M. A French keyboard has its M at Key.Semicolon.
    [InlineData(American, "M", Key.M)]
    [InlineData(French, "M", Key.Semicolon)]
    [InlineData(German, "M", Key.M)]
    [InlineData(Dvorak, "M", Key.M)]
    [InlineData(Colemak, "M", Key.M)]
    [InlineData(Turkish, "M", Key.K)]
    [InlineData(German, "Y", Key.Z)]
    [InlineData(Colemak, "Y", Key.O)]
    [InlineData(Turkish, "Y", Key.Semicolon)]
    public void A_button_is_clicked_by_the_key_on_which_its_letter_is_printed(
        string keyboard,
        string letter,
        Key placeOfLetter
    )
    {
        Show($"""<button id="button" shortcut="{letter}" /><label text="[{letter}]" />""");

        UseKeyboard(keyboard);

        // Brackets mark a key in a text. The player sees the letter that is printed on it.
        Assert.Contains(letter, Player.Texts);
        Press($"{placeOfLetter}", clicks: "button");
    }

    [Fact]
    public void If_a_fight_uses_the_key_of_a_button_the_button_gets_another_key_and_texts_say_so()
    {
        Show("""<button id="chat" shortcut="Y" /><label text="[Y]" />""");

        // On this keyboard, Y is printed where an American one has its T. Fights always use the key at this place. No
        // button has the letter T, so the key on which T is printed is free, and the chat gets it.
        UseKeyboard(Dvorak);
        const Key PlaceOfT = Key.K;

        Assert.Contains("T", Player.Texts);
        Press($"{PlaceOfT}", clicks: "chat");
    }

    [Theory]
    [InlineData(American)]
    [InlineData(French)]
    [InlineData(German)]
    [InlineData(Dvorak)]
    [InlineData(Colemak)]
    [InlineData(Turkish)]
    public void No_two_letters_have_the_same_key(string keyboard)
    {
        var layout = new KeyboardLayout(keyboard);
        HashSet<Key> positions = [];

        // Otherwise, one key would click two buttons.
        for (var letter = Key.A; letter <= Key.Z; letter++)
            Assert.True(positions.Add(layout.FindKeyWithLetter(letter)), $"{letter} has the key of another letter");
    }

    [Theory]
    [InlineData(American)]
    [InlineData(French)]
    [InlineData(German)]
    [InlineData(Dvorak)]
    [InlineData(Colemak)]
    [InlineData(Turkish)]
    public void Shortcuts_with_Control_use_the_letter_that_is_printed_on_the_key(string keyboard)
    {
        var layout = new KeyboardLayout(keyboard);

        for (var letter = Key.A; letter <= Key.Z; letter++)
        {
            var place = Key.A + keyboard.IndexOf($"{letter}", StringComparison.Ordinal);
            Assert.Equal(letter, layout.WrittenOn(place));
        }
    }

    [Theory]
    // Key.A is the place where an American keyboard has its A. A French keyboard has its A at Key.Q.
    [InlineData(American, Key.A)]
    [InlineData(French, Key.Q)]
    [InlineData(Turkish, Key.F)]
    public void Control_and_the_key_on_which_A_is_printed_select_the_whole_text(string keyboard, Key positionOfA)
    {
        Show("""<input id="line" autoFocus="true" />""");
        UseKeyboard(keyboard);
        Player.Type("old");

        Player.Press(Key.Control, positionOfA);
        Player.Type("new");

        Assert.Equal("new", Get<TextField>("line").Text);
    }

    private void UseKeyboard(string letters)
    {
        Device.Current.KeyboardLayout = new KeyboardLayout(letters);
        Player.Step();
    }
}
