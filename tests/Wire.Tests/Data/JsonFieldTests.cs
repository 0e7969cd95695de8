namespace Orvane.Wire.Tests;

/// <summary>
/// Tests how values are read from and written to the rows of tables and replies. The computer of the player has a
/// decimal comma, but the rows must always have a decimal point.
/// </summary>
public sealed class JsonFieldTests : IDisposable
{
    private const string Key = "key";

    // What a reader returns for a text that is not a number of its type.
    private const int Default = 9;

    private readonly CommaCulture culture = new();

    public void Dispose() => culture.Dispose();

    [Theory]
    // What is no whole number is read as the default.
    [InlineData("42", 42)]
    [InlineData(" +7 ", 7)]
    [InlineData("-1", -1)]
    [InlineData("4.5", Default)]
    [InlineData("1,000", Default)]
    [InlineData("2147483648", Default)] // Too large.
    [InlineData("NaN", Default)]
    [InlineData("", Default)]
    [InlineData(null, Default)]
    public void A_field_is_read_as_a_whole_number_or_the_default(string? text, int expected) =>
        Assert.Equal(expected, KQ_JSONCtrl.GetINT(CreateRow(text), Key, Default));

    [Theory]
    // This number is too large for an ordinary integer.
    [InlineData("2147483648", 2_147_483_648)]
    [InlineData("4.5", Default)]
    public void A_field_is_read_as_a_long_number_or_the_default(string text, long expected) =>
        Assert.Equal(expected, KQ_JSONCtrl.GetLONG(CreateRow(text), Key, Default));

    [Theory]
    [InlineData("42", 42)]
    // A byte goes from 0 to 255.
    [InlineData("256", Default)]
    [InlineData("-1", Default)]
    public void A_field_is_read_as_a_byte_or_the_default(string text, byte expected) =>
        Assert.Equal(expected, KQ_JSONCtrl.GetBYTE(CreateRow(text), Key, Default));

    [Theory]
    [InlineData("4.5", 4.5f)]
    [InlineData("3e2", 300)]
    // Unlike whole numbers, fractions may have commas between thousands.
    [InlineData("1,000", 1000)]
    [InlineData("NaN", Default)]
    [InlineData("", Default)]
    [InlineData(null, Default)]
    public void A_field_is_read_as_a_fraction_or_the_default(string? text, float expected) =>
        Assert.Equal(expected, KQ_JSONCtrl.GetFLOAT(CreateRow(text), Key, Default));

    [Fact]
    public void A_date_is_written_in_the_same_format_under_any_locale_and_can_be_read_again()
    {
        var date = new DateTime(2027, 1, 2, 3, 4, 5);
        var row = JsonNode.Object();

        // All tests of this class run under a locale that writes this date as 02.01.2027.
        KQ_JSONCtrl.Set(row, Key, date);

        Assert.Equal("2027-01-02 03:04:05", KQ_JSONCtrl.Get(row, Key));
        Assert.Equal(date, KQ_JSONCtrl.GetDateTime(row, Key));
    }

    [Fact]
    public void A_missing_date_is_read_as_the_earliest_or_latest_one()
    {
        var row = JsonNode.Object();

        // The caller chooses which one.
        Assert.Equal(DateTime.MinValue, KQ_JSONCtrl.GetDateTime(row, Key, bDefaultMax: false));
        Assert.Equal(DateTime.MaxValue, KQ_JSONCtrl.GetDateTime(row, Key, bDefaultMax: true));
    }

    /// <summary>All values are stored as base64, so a plain number is a mistake.</summary>
    [Fact]
    public void A_value_that_is_not_base64_counts_as_missing()
    {
        var row = JsonNode.Parse("""{"key": 0}""");

        Assert.Equal(Default, KQ_JSONCtrl.GetINT(row, "key", Default));
    }

    /// <summary>A missing member is read as null, but this one exists.</summary>
    [Fact]
    public void A_member_that_is_an_object_is_read_as_an_empty_text()
    {
        var row = JsonNode.Parse("""{"object": {"a": 1}}""")!;

        Assert.Equal("", KQ_JSONCtrl.Get(row, "object"));
    }

    [Fact]
    public void An_element_after_the_end_of_an_array_is_null()
    {
        var row = JsonNode.Parse("""{"object": {"array": [1, 2]}}""")!;

        Assert.Null(row["object"]?["array"]?[2]);
    }

    /// <summary>A saved document then differs only where something has changed.</summary>
    [Fact]
    public void Setting_a_member_keeps_its_place_among_the_others()
    {
        var row = JsonNode.Parse("""{"first": "1", "second": "2"}""")!;

        KQ_JSONCtrl.SetString(row, "first", "new");

        Assert.Equal("""{"first":"new","second":"2"}""", row.ToString());
    }

    [Fact]
    public void Setting_a_member_to_null_removes_it()
    {
        var row = JsonNode.Parse("""{"first": 1, "second": 2, "third": {"a": 3}}""")!;
        var third = row["third"];

        KQ_JSONCtrl.Set(row, "second", null);

        Assert.Null(row["second"]);
        // The next member takes its place.
        Assert.Same(third, row[1]);
    }

    /// <summary>The service sends all texts as base64, but gets some of them as they are.</summary>
    [Fact]
    public void Set_stores_a_text_as_base64_and_SetString_stores_it_as_it_is()
    {
        var row = JsonNode.Object();

        KQ_JSONCtrl.Set(row, "encoded", "한+");
        KQ_JSONCtrl.SetString(row, "plain", "a \"한\"+");

        // "7ZWcKw==" is "한+" in base64.
        Assert.Equal("""{"encoded":"7ZWcKw==","plain":"a \"한\"+"}""", row.ToString());
        Assert.Equal("한+", KQ_JSONCtrl.Get(row, "encoded"));
    }

    [Fact]
    public void Numbers_in_JSON_are_read_as_texts_with_the_same_digits_and_null_as_an_empty_text() =>
        Assert.Equal("""["1.50",""]""", JsonNode.Parse("[1.50, null]")!.ToString());

    /// <summary>A web server may reply with an error page, for example.</summary>
    [Theory]
    [InlineData("")]
    [InlineData("<html>")]
    [InlineData("12")] // This is JSON, but a reply is always an object or an array.
    public void A_reply_that_contains_no_document_is_read_as_null(string reply) => Assert.Null(JsonNode.Parse(reply));

    [Fact]
    public void Reading_an_incomplete_reply_fails()
    {
        const string Reply = """{"result":"MA==","table0":[{"Result":"MA=="}]}""";

        for (int length = 1; length < Reply.Length; length++)
            Assert.Throws<InvalidDataException>(() => JsonNode.Parse(Reply[..length]));
    }

    private static JsonNode CreateRow(string? value)
    {
        var row = JsonNode.Object();
        KQ_JSONCtrl.Set(row, Key, value);
        return row;
    }
}
