namespace Orvane.Wire.Tests;

public class JsonFieldTests
{
    [Theory]
    [InlineData("42", 42, 42, 42, 42)]
    [InlineData(" +7 ", 7, 7, 7, 7)]
    [InlineData("4.5", 9, 9, 9, 4.5)]
    [InlineData("3e2", 9, 9, 9, 300)]
    [InlineData("1,000", 9, 9, 9, 1000)]
    [InlineData("256", 256, 256, 9, 256)]
    [InlineData("-1", -1, -1, 9, -1)]
    [InlineData("2147483648", 9, 2147483648, 9, 2147483648)]
    [InlineData("NaN", 9, 9, 9, 9)]
    [InlineData("", 9, 9, 9, 9)]
    [InlineData(null, 9, 9, 9, 9)]
    public void Field_readers_return_the_value_or_the_default_under_any_locale(
        string? text,
        int asInt,
        long asLong,
        byte asByte,
        float asFloat
    )
    {
        using var culture = new CommaCulture();
        var row = JsonNode.Object();
        KQ_JSONCtrl.Set(row, "v", text);

        Assert.Equal(text, KQ_JSONCtrl.Get(row, "v"));
        Assert.Equal(asInt, KQ_JSONCtrl.GetINT(row, "v", 9));
        Assert.Equal(asLong, KQ_JSONCtrl.GetLONG(row, "v", 9));
        Assert.Equal(asByte, KQ_JSONCtrl.GetBYTE(row, "v", 9));
        Assert.Equal(asFloat, KQ_JSONCtrl.GetFLOAT(row, "v", 9));
    }

    [Fact]
    public void Dates_are_restored_and_a_missing_date_is_the_maximum_or_minimum()
    {
        using var culture = new CommaCulture();
        var row = JsonNode.Object();
        KQ_JSONCtrl.Set(row, "at", new DateTime(2027, 1, 2, 3, 4, 5));

        Assert.Equal("2027-01-02 03:04:05", KQ_JSONCtrl.Get(row, "at"));
        Assert.Equal(new DateTime(2027, 1, 2, 3, 4, 5), KQ_JSONCtrl.GetDateTime(row, "at", true));
        Assert.Equal(
            (DateTime.MaxValue, DateTime.MinValue),
            (KQ_JSONCtrl.GetDateTime(row, "x", true), KQ_JSONCtrl.GetDateTime(row, "x", false))
        );
    }

    [Fact]
    public void Members_keep_their_place_and_only_base64_counts_as_a_value()
    {
        var row = JsonNode.Parse("""{"z": 0, "gone": true, "inner": {"a": [1.50, null]}, "nothing": null}""")!;
        Assert.Equal(-1, KQ_JSONCtrl.GetINT(row, "z", -1));
        Assert.Equal("", KQ_JSONCtrl.Get(row, "inner"));
        Assert.Null(row["inner"]?["a"]?[2]?["deeper"]);

        KQ_JSONCtrl.Set(row, "z", "한+");
        KQ_JSONCtrl.Set(row, "gone", null);
        KQ_JSONCtrl.SetString(row, "plain", "a \"한\"+");

        Assert.Equal("""{"z":"7ZWcKw==","inner":{"a":["1.50",""]},"plain":"a \"한\"+"}""", row.ToString());
        Assert.Same(row["inner"], row[1]);
    }

    [Fact]
    public void Text_that_is_no_JSON_gives_null_and_truncated_JSON_fails()
    {
        const string Reply = """{"result":"MA==","table0":[{"Result":"MA=="}]}""";
        Assert.All(new[] { "", "<html>", "12" }, text => Assert.Null(JsonNode.Parse(text)));
        for (int length = 1; length < Reply.Length; length++)
            Assert.Throws<InvalidDataException>(() => JsonNode.Parse(Reply[..length]));
    }
}
