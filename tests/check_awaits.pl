# gcc 12 destroys some temporaries of a co_await expression twice: lambdas that capture by value, and records made with
# braces. This finds them in the arguments of what is awaited; the cure is to give them a name on the line before.
# It also loses its way in a condition that awaits, and in a co_return it awaits what stands behind "&&", "||" or "?"
# whatever stands before it. In all cases the cure is a name on the line before.
use strict;
use warnings;
use File::Find;

my $faults = 0;
find(sub { check($File::Find::name) if /\.(cpp|h)$/ }, @ARGV);
exit($faults > 0);

sub check {
    my ($path) = @_;
    open(my $file, '<', $_) or die "$path: $!";
    my $text = do { local $/; <$file> };
    $text =~ s{//[^\n]*}{}g;

    while ($text =~ /\b(?:if|while|switch)\s*(?<condition>\((?:[^()]++|(?&condition))*\))/g) {
        my ($condition, $line) = ($+{condition}, 1 + (substr($text, 0, $-[0]) =~ tr/\n//));
        next unless $condition =~ /\bco_await\b/;
        print "$path:$line: a condition awaits\n";
        ++$faults;
    }
    while ($text =~ /\bco_return\b[^;{}]*?(?:&&|\|\||\?)[^;{}]*?\bco_await\b/g) {
        my $line = 1 + (substr($text, 0, $-[0]) =~ tr/\n//);
        print "$path:$line: co_return awaits behind a condition\n";
        ++$faults;
    }
    while ($text =~ /co_await\b[^;(){}]*(?<arguments>\((?:[^()]++|(?&arguments))*\))/g) {
        my ($arguments, $line) = ($+{arguments}, 1 + (substr($text, 0, $-[0]) =~ tr/\n//));
        my $fault;
        while ($arguments =~ /[(,=\s]\[([^\[\]]+)\]\s*(?:\(|\{|mutable)/g) {
            $fault = "a lambda that captures by value" if grep { !/^\s*(&.*|this)\s*$/s } split(/,/, $1);
        }
        # Braces after a name, a comma or a parenthesis, unless there are only numbers in them.
        $arguments =~ s/\b(?:mutable|else|do|try|const)\s*\{/;/g;
        $fault = "a record in braces" if $arguments =~ /(?:[(,]\s*|\w)\{(?![-\d.f,\s]*\})/;
        next unless $fault;
        print "$path:$line: $fault inside a co_await expression\n";
        ++$faults;
    }
}
