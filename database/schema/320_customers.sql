-- Tables of single customers.

create table mdkodVERBOS ( -- what an outside accounting system calls the wage codes; imports read it
    kodUsrId varchar(20) not null,
    kod_mdkodId int,
    kodDruh int, -- what its rows hold: 0 money, 1 days, 2 hours, 3 hours and money
    kodCisProf int, -- the profession that its rows get
    primary key (kodUsrId)
)
GO
